export { type LineMistake, type LineAction, useLineEditor } from './lineEditor'
export { default as LineEditorFrame } from './LineEditorFrame.vue'
