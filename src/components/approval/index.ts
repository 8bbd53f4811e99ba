export { default as ApprovalSections } from './ApprovalSections.vue'
export { default as ApproverRows } from './ApproverRows.vue'
export { default as CaptionedPhotos } from './CaptionedPhotos.vue'
export { default as CopiedPeople } from './CopiedPeople.vue'
export {
  copyRecipientFields,
  copyRecipientsWithStoredIds,
  attachmentsNumberedFromOne,
  attachmentsNumberedFromZero,
  coverPictureField,
  roundedAmountBeforeTax,
  uploadNewImages,
  approversToSend,
  taxLinesToSend,
  createWorkFlowModel,
} from './bodies'
export {
  approverCheck,
  createFilledFieldCheck,
  createRequiredAttachmentsCheck,
  createPersonForEachRoleCheck,
  createNonZeroFieldCheck,
  createMatchingTaxTotalCheck,
  checkOnlyWhenSubmitted,
} from './checks'
export { approvalActions, documentChangedText } from './decisions'
export { type ShownDocument, useApprovalDocument } from './document'
export { default as DocumentFormFrame } from './DocumentFormFrame.vue'
export { default as DocumentSection } from './DocumentSection.vue'
export { groupFilesByCategoryId, groupFilesByCategoryName } from './files'
export { type DocumentForm, type DocumentFormOptions, useApprovalDocumentForm } from './form'
export { initialApprovers, rememberApprovers, approversForRoles, useApproverEditor } from './people'
export { readApproverRoles, isSettingOn, createFormSettingReader } from './settings'
export {
  amountText,
  taxCategoryText,
  percentText,
  type TaxLineEditor,
  useContractTaxCategories,
  useTaxLineEditor,
} from './taxes'
export { default as TaxFacts } from './TaxFacts.vue'
export { default as TaxFields } from './TaxFields.vue'
export {
  dayTextOrNull,
  type DocumentPhoto,
  type DocumentValues,
  emptyDocumentValues,
  type Approver,
  currentUserAsApprover,
  formValuesOfDocument,
  toDocumentPhoto,
  projectOfDocument,
} from './values'
