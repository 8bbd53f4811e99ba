import { ref } from 'vue'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { isDefiniteRefusal } from '@/app/request'
import { returnResultTo } from '@/components/chooser'
import { reloadIfRefused } from '@/components/failure'
import {
  type FormCheck,
  type Form,
  createLocalRecordDraftOptions,
  newSaveLocalTime,
  textUnlessRefusedOrPhotosLost,
  type FormOutcome,
  useForm,
} from '@/components/form'
import { requiredPhotoTypesCheck } from '@/components/PicAdd/photoGroups'
import { useStepOfAnotherUser, useOpenerReload } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { askToConfirm } from '@/native/confirming'
import { noteUnsavedPhotos, movePhotosToAlbum } from '@/native/photos/album'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { useQuery } from '@/router/query'
import {
  deleteSentPhotoFiles,
  type MaterialFormPhotos,
  type MaterialStepContent,
  readUnchangedMaterialBatch,
  uploadMaterialPhotos,
  supervisorCheckDrafts,
} from '@/services/materialAcceptance'
import { restoreMaterialDraftPhotos } from './photoTypes'
import { isSupervisorCheck, type MaterialStepForm, findMaterialStepForm } from './steps'

interface StepValues extends MaterialFormPhotos {
  content: string
  /** Whether a laboratory test is required. */
  switchValue: boolean
}

const { REFRESH_LIST } = EventUtil.ENUMS
const UNKNOWN = '参数非法'

interface Attempt {
  /** Identifies the step. Stays the same when sending is repeated, so that the server stores the step only once. */
  saveLocalTime: string
  /** The id of the last step that the user has seen. */
  seen: string
}

/** Storage key of the attempts to send a step, by batch id. The table of the drafts has no columns for them. */
const ATTEMPTS = 'materialDraftAttempts'
const attempts = () => NativeUtil.storage<Record<string, Attempt>>(ATTEMPTS) ?? {}
function keepAttempt(id: string, attempt?: Attempt) {
  const others = Object.entries(attempts()).filter(([known]) => known !== id)
  NativeUtil.storage(ATTEMPTS, { ...Object.fromEntries(others), ...(attempt && { [id]: attempt }) })
}

const checksOf = (step: MaterialStepForm | undefined): FormCheck<StepValues>[] => [
  [() => step, UNKNOWN],
  [({ pics, imgTree }) => imgTree.length || !step?.needsPhoto || pics.length, '请至少拍摄或选择一张图片', 'pics'],
  // Doesn't trim the text: the server accepts blanks, too.
  [({ content }) => !step?.needsNote || content, step?.hint ?? '', 'content'],
  requiredPhotoTypesCheck,
]

function showsSwitch(
  step: MaterialStepForm | undefined,
  { hideSwitch, noSupervisor }: { hideSwitch: boolean; noSupervisor: boolean },
) {
  if (step?.switch === 'unlessHidden') return !hideSwitch
  return step?.switch === 'always' || (step?.switch === 'withoutSupervisor' && noSupervisor)
}

/** The form for a step on a batch, such as the supervisor's check. */
export function useMaterialStepForm() {
  const query = useQuery({
    id: 'text',
    type: 'text',
    submitType: 'text',
    call: 'text',
    parent: 'text',
    IsInspection: 'flag',
    hideSwitch: 'flag',
    noSupervisor: 'flag',
    seen: 'text',
  })
  const { id: MaterialAcceptanceID, type, submitType, call, parent } = query
  const step = findMaterialStepForm(type, submitType)
  const withSwitch = showsSwitch(step, query)
  const hasDrafts = Boolean(step && isSupervisorCheck(step))
  const haveDraft = ref(false)
  /** Whether the opened draft requires a laboratory test. Forms that don't ask about it save this answer again. */
  let draftIsInspection: boolean | null | undefined
  /** What the switch for a laboratory test showed when the form was opened. */
  let firstSwitchValue = query.IsInspection
  const kept = createLocalRecordDraftOptions(supervisorCheckDrafts, (values: StepValues) => ({
    MaterialAcceptanceID,
    content: values.content,
    pics: values.pics,
    imgTree: values.imgTree,
    type,
    submitType,
    IsInspection: withSwitch ? values.switchValue : (draftIsInspection ?? (query.IsInspection || null)),
  }))
  let saveLocalTime = newSaveLocalTime()
  let { seen } = query
  const keepKey = () => keepAttempt(MaterialAcceptanceID, { saveLocalTime, seen })
  const { onTooLate } = useOpenerReload()
  /** Reloads the opener, and makes the next attempt a new step: another user may have been faster. */
  function beginAnew() {
    onTooLate()
    saveLocalTime = newSaveLocalTime()
    if (hasDrafts) keepKey()
  }
  /**
   * Hidden photos from a draft with the opposite result (passed or failed). The form can't show them, since the photo
   * types depend on the result.
   */
  let unshown: GridPhoto[] = []
  /** Saves the hidden photos in the album before the draft that contains them is replaced or deleted. */
  async function moveUnshownToAlbum() {
    await movePhotosToAlbum(unshown)
    unshown = []
  }
  const { news, noticing } = useStepOfAnotherUser((last) => {
    seen = last
    beginAnew()
  })

  async function loadRecord(): Promise<Partial<StepValues>> {
    const draft = hasDrafts ? await kept.open(MaterialAcceptanceID).catch(() => undefined) : undefined
    haveDraft.value = Boolean(draft)
    const begun = draft && attempts()[MaterialAcceptanceID]
    // Continues the draft's last attempt, unless the user has seen a newer step by another user since. The list of
    // drafts passes no `seen`.
    if (begun && [begun.seen, ''].includes(seen)) ({ saveLocalTime, seen } = begun)
    // Doesn't take over photos with types from a draft with the opposite result.
    const same = draft?.submitType === submitType ? draft : undefined
    if (draft && !same) unshown = draft.imgTree.flatMap(({ imgs }) => imgs)
    const { imgTree } = await restoreMaterialDraftPhotos(same, step?.party)
    draftIsInspection = draft?.IsInspection
    firstSwitchValue = draftIsInspection ?? query.IsInspection
    return { imgTree, switchValue: firstSwitchValue, ...(draft && { content: draft.content, pics: draft.pics }) }
  }

  /**
   * Sends the step. The batch keeps its answer about a laboratory test if the form doesn't ask for one, or if a test runs
   * and the user hasn't changed the switch.
   */
  async function sendStep(content: MaterialStepContent, switchValue: boolean) {
    const batch = await noticing(readUnchangedMaterialBatch(MaterialAcceptanceID, seen))
    const isDecided = withSwitch && (!batch.InspectionStatus || switchValue !== firstSwitchValue)
    await step!.send(content, isDecided ? switchValue : Boolean(batch.IsInspection), saveLocalTime)
  }

  function close(outcome: FormOutcome) {
    const isSent = outcome === 'sent'
    if (!isSent) NativeUtil.triggerIn('needHandle', REFRESH_LIST)
    if (hasDrafts) NativeUtil.triggerIn('index', REFRESH_LIST)
    returnResultTo(isSent || parent === 'draftList' ? parent : '', call)
  }

  function done(outcome: FormOutcome) {
    if (outcome !== 'drafted' || !unshown.length) return close(outcome)
    void moveUnshownToAlbum()
      .catch(logFailure)
      .then(() => close(outcome))
  }

  const form: Form<StepValues> = useForm<StepValues>({
    values: { content: '', pics: [], imgTree: [], switchValue: query.IsInspection },
    loadRecord,
    checks: checksOf(step),
    confirmSending: () => askToConfirm('提示', '是否确定提交'),
    async send({ content: Content, switchValue, ...photos }, tell) {
      if (photos.imgTree.length || photos.pics.length) tell('正在上传图片，请稍后...')
      const MaterialImagesList = await uploadMaterialPhotos(photos)
      tell('正在提交，请稍后...')
      const content = { MaterialAcceptanceTracking: { MaterialAcceptanceID, Content }, MaterialImagesList }
      await sendStep(content, switchValue).catch(
        reloadIfRefused((error) => (isDefiniteRefusal(error) ? beginAnew() : onTooLate())),
      )
      if (!hasDrafts) await deleteSentPhotoFiles(photos)
    },
    draft: hasDrafts
      ? {
          ...kept.draft,
          onLeave: 'ask',
          save(values) {
            keepKey()
            // If the user discards his changes, the earlier draft is restored, and needs the hidden photos.
            noteUnsavedPhotos(unshown)
            return kept.draft.save(values)
          },
          async remove(values) {
            await moveUnshownToAlbum()
            await kept.draft.remove(values)
            keepAttempt(MaterialAcceptanceID)
          },
        }
      : undefined,
    done,
    texts: {
      waiting: '正在上传0%',
      sent: '',
      failed: textUnlessRefusedOrPhotosLost('提交失败'),
      unsaved: '记录还没有保存，是否继续退出页面？',
    },
  })

  if (step) NativeUtil.setNativeTitleText(step.title)
  return { form, news, step, hasDrafts, haveDraft, withSwitch }
}
