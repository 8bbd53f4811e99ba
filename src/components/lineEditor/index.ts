export { type Mistake, type Step, useLineEditor } from './lineEditor'
export { default as LineEditorFrame } from './LineEditorFrame.vue'
