import { ref } from 'vue'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { answerTo } from '@/components/chooser'
import { reloadIfRefused } from '@/components/failure'
import { type Check, type Form, keptRecord, newSaveTime, orPhotosLost, type Outcome, useForm } from '@/components/form'
import { typedPhotosCheck } from '@/components/PicAdd/photoGroups'
import { useOthersStep, useOpenerReload } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { isConfirmed } from '@/native/confirming'
import { holdPhotos, movePhotosToAlbum } from '@/native/photos/album'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { useQuery } from '@/router/query'
import {
  assertMaterialSeen,
  forgetPhotos,
  type FormPhotos,
  sendMaterialPhotos,
  stepDrafts,
} from '@/services/materialAcceptance'
import { draftedPhotos } from './photoTypes'
import { isSupervisors, type StepForm, stepFormOf } from './steps'

interface StepValues extends FormPhotos {
  content: string
  /** A laboratory test is needed. */
  switchValue: boolean
}

const { REFRESH_LIST } = EventUtil.ENUMS
const UNKNOWN = '参数非法'

interface Attempt {
  /** By this the server knows what has arrived already. */
  saveLocalTime: string
  /** What the author of the step has seen of the batch. */
  seen: string
}

/** Both stand beside the table of the drafts, whose columns are given, by the id of the batch. */
const ATTEMPTS = 'materialDraftAttempts'
const attempts = () => NativeUtil.storage<Record<string, Attempt>>(ATTEMPTS) ?? {}
function keepAttempt(id: string, attempt?: Attempt) {
  const others = Object.entries(attempts()).filter(([known]) => known !== id)
  NativeUtil.storage(ATTEMPTS, { ...Object.fromEntries(others), ...(attempt && { [id]: attempt }) })
}

const checksOf = (step: StepForm | undefined): Check<StepValues>[] => [
  [() => step, UNKNOWN],
  [({ pics, imgTree }) => imgTree.length || !step?.needsPhoto || pics.length, '请至少拍摄或选择一张图片', 'pics'],
  // Any text will do, as the server takes it.
  [({ content }) => !step?.needsNote || content, step?.hint ?? '', 'content'],
  typedPhotosCheck,
]

function showsSwitch(
  step: StepForm | undefined,
  { hideSwitch, noSupervisor }: { hideSwitch: boolean; noSupervisor: boolean },
) {
  if (step?.switch === 'unlessHidden') return !hideSwitch
  return step?.switch === 'always' || (step?.switch === 'withoutSupervisor' && noSupervisor)
}

/** One step of a batch after its arrival, from the form to the server. */
export function useStepSubmission() {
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
  const step = stepFormOf(type, submitType)
  const hasDrafts = Boolean(step && isSupervisors(step))
  const haveDraft = ref(false)
  const kept = keptRecord(stepDrafts, ({ content, pics, imgTree }: StepValues) => ({
    MaterialAcceptanceID,
    content,
    pics,
    imgTree,
    type,
    submitType,
  }))
  let saveLocalTime = newSaveTime()
  let { seen } = query
  const keepKey = () => keepAttempt(MaterialAcceptanceID, { saveLocalTime, seen })
  const { tooLate } = useOpenerReload()
  /** Others have gone on with the batch: the next try is a step of its own. */
  function beginAnew() {
    tooLate()
    saveLocalTime = newSaveTime()
    if (hasDrafts) keepKey()
  }
  /** What was taken by the types of the other verdict. */
  let unshown: GridPhoto[] = []
  /** Nobody else names them once the draft speaks of this verdict. */
  async function keepUnshown() {
    await movePhotosToAlbum(unshown)
    unshown = []
  }
  const { news, noticing } = useOthersStep((last) => {
    seen = last
    beginAnew()
  })

  async function start(): Promise<Partial<StepValues>> {
    const draft = hasDrafts ? await kept.open(MaterialAcceptanceID).catch(() => undefined) : undefined
    haveDraft.value = Boolean(draft)
    const begun = draft && attempts()[MaterialAcceptanceID]
    // Whoever comes from the list of drafts has the batch before him as it was then. After what others have done, it is another step.
    if (begun && [begun.seen, ''].includes(seen)) ({ saveLocalTime, seen } = begun)
    // A draft of the other verdict has its words and photos in common with this one, but not their types.
    if (draft && draft.submitType !== submitType) unshown = draft.imgTree.flatMap(({ imgs }) => imgs)
    const { imgTree } = await draftedPhotos(draft?.submitType === submitType ? draft : undefined, step?.party)
    return { imgTree, ...(draft && { content: draft.content, pics: draft.pics }) }
  }

  function close(outcome: Outcome) {
    const isSent = outcome === 'sent'
    if (!isSent) NativeUtil.triggerIn('needHandle', REFRESH_LIST)
    if (hasDrafts) NativeUtil.triggerIn('index', REFRESH_LIST)
    answerTo(isSent || parent === 'draftList' ? parent : '', call)
  }

  function done(outcome: Outcome) {
    if (outcome !== 'drafted' || !unshown.length) return close(outcome)
    void keepUnshown()
      .catch(logFailure)
      .then(() => close(outcome))
  }

  const form: Form<StepValues> = useForm<StepValues>({
    values: { content: '', pics: [], imgTree: [], switchValue: query.IsInspection },
    start,
    checks: checksOf(step),
    agree: () => isConfirmed('提示', '是否确定提交'),
    async send({ content: Content, switchValue, ...photos }, tell) {
      if (photos.imgTree.length || photos.pics.length) tell('正在上传图片，请稍后...')
      const MaterialImagesList = await sendMaterialPhotos(photos)
      tell('正在提交，请稍后...')
      await noticing(assertMaterialSeen(MaterialAcceptanceID, seen))
      const sent = { MaterialAcceptanceTracking: { MaterialAcceptanceID, Content }, MaterialImagesList }
      await step!.send(sent, switchValue, saveLocalTime).catch(reloadIfRefused(beginAnew))
      if (!hasDrafts) await forgetPhotos(photos)
    },
    draft: hasDrafts
      ? {
          ...kept.draft,
          onLeave: 'ask',
          save(values) {
            keepKey()
            // Whoever leaves without his changes gets the other verdict back, with its photos.
            holdPhotos(unshown)
            return kept.draft.save(values)
          },
          async remove(values) {
            await keepUnshown()
            await kept.draft.remove(values)
            keepAttempt(MaterialAcceptanceID)
          },
          hasWork: ({ content, pics }) => content || pics.length,
        }
      : undefined,
    free: !hasDrafts,
    done,
    texts: {
      waiting: '正在上传0%',
      sent: '',
      failed: orPhotosLost('提交失败'),
      unsaved: '记录还没有保存，是否继续退出页面？',
    },
  })

  if (step) NativeUtil.setNativeTitleText(step.title)
  return { form, news, step, hasDrafts, haveDraft, withSwitch: showsSwitch(step, query) }
}
