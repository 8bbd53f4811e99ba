import { onScopeDispose, watch } from 'vue'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { onLoginEnd } from '@/app/loginEnd'
import { refusalOf } from '@/app/request'
import { type Form, newSaveTime, orPhotosLost, useForm } from '@/components/form'
import { typedPhotosCheck } from '@/components/PicAdd/photoGroups'
import { NativeUtil } from '@/native'
import {
  type ArrivalDraft,
  arrivalDrafts,
  getMaterialAcceptanceDetail,
  isNamed,
  MATERIAL_STATUS,
  materialAcceptanceArrival,
  sendMaterialPhotos,
} from '@/services/materialAcceptance'
import { Overtaken } from '@/sync/seen'
import { Utils } from '@/utils'
import { withOwn } from '@/utils/withOwn'
import { refuseOldLines } from './countedLines'
import { OWN_ROUTE, type ShownMaterial, SUPERVISOR_CALLBACK } from './materialRecord'
import { draftedPhotos, photoGroups } from './photoTypes'

const MAKE_UP_SESSION_KEY = '_m_a_m_u_s_'
const PARTY = '施工单位'
const { BACK_BUTTON } = EventUtil.ENUMS
/** A pause in the work, in ms, after which it is put in safety. */
const PAUSE = 400

/** A batch needs both to go on. */
function hasPersons({ model }: ShownMaterial): boolean {
  const { SupervisorID, SupervisorName, SupervisorOrgID, ConstructionID, ConstructionName, ConstructionOrgID } = model
  if (isNamed(SupervisorID, SupervisorName) && isNamed(ConstructionID, ConstructionName)) return true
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
    parent: OWN_ROUTE,
    session: MAKE_UP_SESSION_KEY,
  })
  return false
}

/** Somebody else was faster. For any other reason the page stays as it is, with what was counted. */
const hasMovedOn = (id: string) =>
  getMaterialAcceptanceDetail(id).then(
    ({ MaterialAcceptanceModel: { Status } }) => Status !== MATERIAL_STATUS.ARRIVAL,
    () => false,
  )

/** Whatever happens to the page, what was entered stands in the draft. */
function useKeeping(form: () => Form<ArrivalDraft>) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let hasEnded = false

  async function keep() {
    clearTimeout(timer)
    const { ready, values } = form()
    if (!ready || hasEnded) return
    const hasWork = values.Content || values.pics.length || values.imgTree.some(({ imgs }) => imgs.length)
    await (hasWork ? arrivalDrafts.save(Utils.objectCopy(values)) : arrivalDrafts.drop(values)).catch(logFailure)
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
        () => form().values,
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

/** The receiving firm says that the batch has come, with photos, a note and what it has counted. */
export function useArrival(record: () => ShownMaterial, confirmed: () => void) {
  const { MaterialAcceptanceID } = record().model
  let saveLocalTime = newSaveTime()
  const keeping = useKeeping(() => form)
  let hasArrived = false

  async function start() {
    const draft = await arrivalDrafts.read(MaterialAcceptanceID).catch(() => undefined)
    return { Content: draft?.Content ?? '', ...(await draftedPhotos(draft, PARTY)) }
  }

  const assertLines = () =>
    refuseOldLines(record()).catch((error: unknown) => {
      // What he confirms now is another arrival.
      if (error instanceof Overtaken) saveLocalTime = newSaveTime()
      throw error
    })

  const form: Form<ArrivalDraft> = useForm<ArrivalDraft>({
    values: { MaterialAcceptanceID, Content: '', pics: [], imgTree: [] },
    start,
    checks: [
      [({ pics, imgTree }) => imgTree.length || pics.length, '需要至少拍摄或选择一张图片', 'pics'],
      typedPhotosCheck,
    ],
    async agree() {
      if (!hasPersons(record())) return false
      await assertLines()
      return true
    },
    async send({ Content, ...photos }, tell) {
      try {
        if (photos.imgTree.length || photos.pics.length) tell('正在上传图片，请稍后...')
        const MaterialImagesList = await sendMaterialPhotos(photos)
        // Many photos take minutes, in which the batch may have got another line.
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
        await keeping.keep()
        if (refusalOf(error) && (await hasMovedOn(MaterialAcceptanceID))) confirmed()
        throw error
      }
      keeping.end()
      hasArrived = true
      await arrivalDrafts.remove({ Content, ...photos }).catch(logFailure)
    },
    free: true,
    done: confirmed,
    texts: { waiting: '正在提交', sent: '', failed: orPhotosLost('提交失败') },
  })
  keeping.follow()

  // The types may come with the next answer, where they were out of reach before.
  watch(record, async () => {
    const { ready, values } = form
    if (ready && !values.imgTree.length) values.imgTree = await photoGroups(PARTY)
  })
  // It has arrived, but the page could not read the record behind it: another tap does.
  return withOwn(form, { submit: async () => (hasArrived ? confirmed() : form.submit()) })
}
