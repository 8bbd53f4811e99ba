export { default as LineBlock } from './LineBlock.vue'
export { type LineEditor, type LineEditorOptions, type Mistake, type Step, useLineEditor } from './lineEditor'
export { default as LineEditorFrame } from './LineEditorFrame.vue'
