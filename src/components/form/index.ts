export {
  type FormCheck,
  findMistakeMessage,
  createRequiredFieldCheck,
  createRequiredNestedFieldCheck,
} from '@/utils/mistakes'
export { default as ChoiceField } from './ChoiceField.vue'
export { default as DateField } from './DateField.vue'
export { default as DateTimeField } from './DateTimeField.vue'
export { type Form, type FormOptions, useForm } from './form'
export { default as FormFrame } from './FormFrame.vue'
export { createLocalRecordDraftOptions } from './keptRecord'
export { default as LongTextField } from './LongTextField.vue'
export { newPasswordChecks } from './newPassword'
export { default as OptionButtons } from './OptionButtons.vue'
export { default as OptionsField } from './OptionsField.vue'
export { useTappedButton } from './ownWork'
export { default as PasswordField } from './PasswordField.vue'
export { default as PhotosField } from './PhotosField.vue'
export { newSaveLocalTime } from '@/utils/saveTime'
export { default as SeveralButtons } from './SeveralButtons.vue'
export { default as StepperField } from './StepperField.vue'
export { type FormOutcome } from './tasks'
export { textUnlessRefusedOrPhotosLost, textUnlessRefused, refusalReasonOrText } from '../failure'
export { default as TextField } from './TextField.vue'
export { closeKeyboardOnEnter, cleanPhoneNumber, inputModeForNegativeNumbers, useTypingEnd } from './typing'
