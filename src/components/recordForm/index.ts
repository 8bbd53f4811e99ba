export { default as AssignmentFields } from './AssignmentFields.vue'
export { useOpenerReload } from './openerReload'
export { useStepOfAnotherUser } from './news'
export {
  choosePeopleForFields,
  choosePersonForFields,
  peopleNamesWithCount,
  peopleToTexts,
  peopleFromTexts,
} from './people'
export { RECORD_DELETED_EVENT, usePhoneStepForm } from './phoneStep'
export { useRecordStepForm } from './seenForm'
export { default as StepFields } from './StepFields.vue'
export { default as StepNews } from './StepNews.vue'
export { type TextAndPhotoStepValues, useTextAndPhotoStepForm } from './stepForm'
export { chooseResponsibleUnit, requiredRectifierCheck } from './unit'
