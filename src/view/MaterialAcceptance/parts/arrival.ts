import { onScopeDispose, watch } from 'vue'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import { refusalOf } from '@/app/request'
import { type Form, newSaveLocalTime, textUnlessRefusedOrPhotosLost, useForm } from '@/components/form'
import { requiredPhotoTypesCheck } from '@/components/PicAdd/photoGroups'
import { NativeUtil } from '@/native'
import {
  type MaterialArrivalDraft,
  materialArrivalDrafts,
  getMaterialAcceptanceDetail,
  hasPersonIdAndName,
  MATERIAL_STATUS,
  materialAcceptanceArrival,
  uploadMaterialPhotos,
} from '@/services/materialAcceptance'
import { ChangedByOthersError } from '@/sync/seen'
import { Utils } from '@/utils'
import { withOverrides } from '@/utils/withOwn'
import { assertMaterialLinesUnchanged } from './countedLines'
import {
  enterCountedQuantities,
  findCountedQuantities,
  MATERIAL_DETAIL_ROUTE,
  maxReceivedQuantity,
  type ShownMaterialBatch,
  SUPERVISOR_CALLBACK,
} from './materialRecord'
import { restoreMaterialDraftPhotos, loadMaterialPhotoGroups } from './photoTypes'

const MAKE_UP_SESSION_KEY = '_m_a_m_u_s_'
const PARTY = '施工单位'
const { BACK_BUTTON } = EventUtil.ENUMS
/** In ms. The draft is saved after this time without input. */
const PAUSE = 400

/** Returns whether the batch names a supervisor and an acceptor. If not, opens the page on which the user adds them. */
function hasPersons({ model }: ShownMaterialBatch): boolean {
  const { SupervisorID, SupervisorName, SupervisorOrgID, ConstructionID, ConstructionName, ConstructionOrgID } = model
  if (hasPersonIdAndName(SupervisorID, SupervisorName) && hasPersonIdAndName(ConstructionID, ConstructionName))
    return true
  NativeUtil.session(MAKE_UP_SESSION_KEY, {
    MaterialAcceptanceID: model.MaterialAcceptanceID,
    SupervisorID,
    SupervisorName,
    SupervisorOrgID,
    ConstructionID,
    ConstructionName,
    ConstructionOrgID,
  })
  NativeUtil.openPage('materialAcceptanceMakeUp', {
    call: SUPERVISOR_CALLBACK,
    parent: MATERIAL_DETAIL_ROUTE,
    session: MAKE_UP_SESSION_KEY,
  })
  return false
}

/** Returns whether the batch no longer waits for the confirmation of its arrival; false if it can't be loaded. */
const hasMovedOn = (id: string) =>
  getMaterialAcceptanceDetail(id).then(
    ({ MaterialAcceptanceModel: { Status } }) => Status !== MATERIAL_STATUS.ARRIVAL,
    () => false,
  )

/**
 * Keeps the draft of the form up to date until `end` is called: saves it after changes, when the user goes back, and
 * when his login ends.
 */
function useDraftSaving(form: () => Form<MaterialArrivalDraft>, record: () => ShownMaterialBatch) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let hasEnded = false

  async function keep() {
    clearTimeout(timer)
    const { ready, values } = form()
    if (!ready || hasEnded) return
    const counted = findCountedQuantities(record())
    const hasWork =
      values.Content ||
      values.pics.length ||
      values.imgTree.some(({ imgs }) => imgs.length) ||
      Object.keys(counted).length
    const draft = Utils.objectCopy({ ...values, counted })
    await (hasWork ? materialArrivalDrafts.save(draft) : materialArrivalDrafts.drop(draft)).catch(logFailure)
  }

  let isLeaving = false
  async function keepAndLeave(event: EventRecord) {
    if (isLeaving) return
    event.preventDefault()
    event.stopPropagation()
    await keep()
    isLeaving = true
    EventUtil.trigger(BACK_BUTTON)
  }
  useEvent(BACK_BUTTON, keepAndLeave, true)
  onScopeDispose(() => clearTimeout(timer))
  onScopeDispose(onLoginEnd(keep))

  return {
    keep,
    follow: () =>
      watch(
        () => [form().values, record().items],
        () => {
          clearTimeout(timer)
          timer = setTimeout(() => void keep(), PAUSE)
        },
        { deep: true },
      ),
    end() {
      hasEnded = true
    },
  }
}

/** The form with which the receiving firm confirms an arrival: photos, a note and the counted quantities. */
export function useMaterialArrivalForm(record: () => ShownMaterialBatch, confirmed: () => void) {
  const { MaterialAcceptanceID } = record().model
  let saveLocalTime = newSaveLocalTime()
  const draftSaving = useDraftSaving(() => form, record)
  let hasArrived = false

  async function loadRecord() {
    const draft = await materialArrivalDrafts.read(MaterialAcceptanceID).catch(() => undefined)
    record().items = enterCountedQuantities(record().items, draft?.counted ?? {})
    return { Content: draft?.Content ?? '', ...(await restoreMaterialDraftPhotos(draft, PARTY)) }
  }

  const findExcess = () => record().items.find((line) => Number(line.ReceiptNumber) > maxReceivedQuantity(line))
  const excessText = () => {
    const { MaterialName, EntryNumber } = findExcess()!
    return `“${MaterialName}”的实收数不能超过计划进场数 ${EntryNumber}`
  }

  const assertLines = () =>
    assertMaterialLinesUnchanged(record()).catch((error: unknown) => {
      // Another user has taken a step since: the next confirmation is a new step, not a repetition.
      if (error instanceof ChangedByOthersError) saveLocalTime = newSaveLocalTime()
      throw error
    })

  const form: Form<MaterialArrivalDraft> = useForm<MaterialArrivalDraft>({
    values: { MaterialAcceptanceID, Content: '', pics: [], imgTree: [] },
    loadRecord,
    checks: [
      [() => record().items.every(({ ReceiptNumber }) => ReceiptNumber !== ''), '请输入实收数'],
      [() => !findExcess(), excessText],
      [({ pics, imgTree }) => imgTree.length || pics.length, '需要至少拍摄或选择一张图片', 'pics'],
      requiredPhotoTypesCheck,
    ],
    async confirmSending() {
      if (!hasPersons(record())) return false
      await assertLines()
      return true
    },
    async send({ Content, ...photos }, tell) {
      try {
        if (photos.imgTree.length || photos.pics.length) tell('正在上传图片，请稍后...')
        const MaterialImagesList = await uploadMaterialPhotos(photos)
        // Checks the lines again: uploading photos may take minutes, in which another user can change the batch.
        if (MaterialImagesList.length) await assertLines()
        tell('正在提交，请稍后...')
        record().isOutdated = true
        await materialAcceptanceArrival(
          {
            MaterialAcceptanceTracking: { Content, MaterialAcceptanceID },
            MaterialImagesList,
            MaterialAcceptanceItemList: record().items,
          },
          { saveLocalTime },
        )
      } catch (error) {
        await draftSaving.keep()
        if (refusalOf(error) && (await hasMovedOn(MaterialAcceptanceID))) confirmed()
        throw error
      }
      draftSaving.end()
      hasArrived = true
      await materialArrivalDrafts.remove({ Content, ...photos }).catch(logFailure)
    },
    leavesWithoutAsking: true,
    done: confirmed,
    texts: { waiting: '正在提交', sent: '', failed: textUnlessRefusedOrPhotosLost('提交失败') },
  })
  draftSaving.follow()

  // Loads missing photo types when the batch is reloaded: they may have failed to load before.
  watch(record, async () => {
    const { ready, values } = form
    if (ready && !values.imgTree.length) values.imgTree = await loadMaterialPhotoGroups(PARTY)
  })
  // If the arrival was sent but the batch failed to reload, another tap only reloads it.
  return withOverrides(form, { submit: async () => (hasArrived ? confirmed() : form.submit()) })
}
