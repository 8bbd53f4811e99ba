export { default as ApprovalSections } from './ApprovalSections.vue'
export { default as ApproverRows } from './ApproverRows.vue'
export { default as CaptionedPhotos } from './CaptionedPhotos.vue'
export { default as CopiedPeople } from './CopiedPeople.vue'
export {
  copiedNames,
  copiesByAccount,
  countedFiles,
  filesByPlace,
  pictureOf,
  roundedBeforeTax,
  sentImages,
  sentNodes,
  sentTaxLines,
  workFlowModelOf,
} from './bodies'
export {
  needsConfirmer,
  needsEntry,
  needsFiles,
  needsRoles,
  needsValue,
  needsWholeTaxes,
  whenSubmitted,
} from './checks'
export { decisionsOf, recheckText } from './decisions'
export { type ShownDocument, useDocument } from './document'
export { default as DocumentFormFrame } from './DocumentFormFrame.vue'
export { default as DocumentSection } from './DocumentSection.vue'
export { groupFiles, groupFilesByName } from './files'
export { type DocumentForm, type DocumentFormOptions, useDocumentForm } from './form'
export { newRoute, rememberRoute, routeWithRoles, useApprovers } from './people'
export { confirmerRoles, isOn, settingFor } from './settings'
export { amountText, categoryText, percentText, type TaxLines, useContractTaxes, useTaxLines } from './taxes'
export { default as TaxFacts } from './TaxFacts.vue'
export { default as TaxFields } from './TaxFields.vue'
export {
  dayOf,
  type DocumentPhoto,
  type DocumentValues,
  emptyDocument,
  type FormNode,
  initiator,
  loadedDocument,
  photoOf,
  projectOf,
} from './values'
