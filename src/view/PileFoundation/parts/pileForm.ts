import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { answerTo } from '@/components/chooser'
import { type Check, type Form, keptRecord, needsIn, orPhotosLost, useForm } from '@/components/form'
import { handedOver } from '@/components/handOver'
import { typedPhotosCheck } from '@/components/PicAdd/photoGroups'
import { SUBMITTING } from '@/components/photoUpload'
import { NativeUtil } from '@/native'
import { holdPhotos, movePhotosToAlbum } from '@/native/photos/album'
import type { PhotoGroup } from '@/native/photos/gridPhotos'
import { useQuery } from '@/router/query'
import type { PileHandOver } from '@/services/pileFoundation'
import {
  type ChosenPileType,
  type PileDraft,
  pileDrafts,
  type PileFields,
  type PileValues,
} from '@/services/pileFoundation/drafts'
import { currentProject } from '@/services/projects'
import { photoGroups, usePileChoices } from './pileChoices'
import { photosOf, sendPile } from './sending'

const PILE_ADD_CACHE = 'PILE_ADD_CACHE'
/** In ms: the photo types may come later than the form. */
const PATIENCE = 3000

/** What the next pile most likely has in common with the last one. */
interface LastPile {
  form: Omit<PileFields, 'PilingNo' | 'Remark'>
  pileTypeObj: ChosenPileType
}

const nothing: PileFields = {
  PilingNo: null,
  PilingTypeID: null,
  PilingTypeName: null,
  PilingRadiusID: null,
  PilingRadiusName: null,
  PileMachineNo: null,
  Remark: null,
}

const NO_PHOTO = '需要至少拍摄或选择一张图片'

export const pileChecks: readonly Check<PileValues>[] = [
  typedPhotosCheck,
  // The place for them comes with the type.
  [(values) => photosOf(values).length || values.form.PilingTypeID, NO_PHOTO, 'PilingTypeID'],
  [(values) => photosOf(values).length, NO_PHOTO, 'imgTree'],
  needsIn('form', 'PilingNo', '请输入桩基编号'),
  needsIn('form', 'PilingTypeID', '请选择桩基类型'),
  needsIn('form', 'PilingRadiusID', '请选择桩径'),
  needsIn('form', 'PileMachineNo', '请输入桩机编号'),
]

function rememberPile({ form: known, pileTypeObj }: PileValues) {
  const { PilingTypeID, PilingTypeName, PilingRadiusID, PilingRadiusName, PileMachineNo } = known
  const form = { PilingTypeID, PilingTypeName, PilingRadiusID, PilingRadiusName, PileMachineNo }
  NativeUtil.storage(PILE_ADD_CACHE, { form, pileTypeObj } satisfies LastPile)
}

const late = () => new Promise<'late'>((resolve) => setTimeout(() => resolve('late'), PATIENCE))

/** One pile, from its point on the drawing to the server, or to the drafts. */
export function usePileForm() {
  const query = useQuery({ session: 'text', saveLocalTime: 'number', parent: 'text', call: 'text' })
  const isDraft = Boolean(query.saveLocalTime)
  let firstSaved = query.saveLocalTime || 0
  const key = () => (firstSaved ||= Date.now())

  const draftOf = (values: PileValues): PileDraft => ({
    ...values,
    session: query.session,
    ProjectID: values.project?.ProID ?? '',
    saveLocalTime: key(),
  })
  const kept = keptRecord(pileDrafts, draftOf)

  async function readDraft(sessionData: PileHandOver | null): Promise<PileValues> {
    const { form, imgTree, imgList, pileTypeObj, project, sessionData: stored } = await kept.open(query.saveLocalTime)
    return { form, imgTree, imgList, pileTypeObj, project, sessionData: stored ?? sessionData }
  }

  async function start(): Promise<Partial<PileValues>> {
    const sessionData = query.session ? handedOver<PileHandOver>(query.session) : null
    if (isDraft) return readDraft(sessionData)
    const last = NativeUtil.storage<LastPile>(PILE_ADD_CACHE)
    if (!last?.form.PilingTypeID) return { sessionData }
    const loading = photoGroups(last.form.PilingTypeID)
    const groups = await Promise.race([loading, late()])
    if (groups === 'late') void loading.then(showLate(last.form.PilingTypeID))
    return {
      sessionData,
      form: { ...nothing, ...last.form },
      pileTypeObj: last.pileTypeObj,
      imgTree: Array.isArray(groups) ? groups : [],
    }
  }

  /** Photos that were taken meanwhile stay where their author has put them. */
  const showLate = (type: string) => (groups: PhotoGroup[] | null) => {
    const { values } = form
    if (groups && values.form.PilingTypeID === type && !photosOf(values).length) values.imgTree = groups
  }

  // Whoever leaves a draft without his changes gets it back with its photos.
  const choices = usePileChoices(
    () => form.values,
    (photos) => (isDraft ? holdPhotos(photos) : movePhotosToAlbum(photos).catch(logFailure)),
  )

  const form: Form<PileValues> = useForm<PileValues>({
    values: { form: nothing, imgTree: [], imgList: [], pileTypeObj: {}, project: currentProject(), sessionData: null },
    start,
    startFailure: '获取草稿失败',
    checks: pileChecks,
    onSubmit: rememberPile,
    send: (values, tell) => sendPile(values, key(), tell),
    draft: { ...kept.draft, onLeave: 'drop', asksToDrop: true },
    done() {
      NativeUtil.triggerIn('index', EventUtil.ENUMS.REFRESH_LIST)
      answerTo(query.parent, query.call)
    },
    texts: { waiting: SUBMITTING, sent: '', failed: orPhotosLost('提交失败'), draftFailed: '保存草稿失败' },
  })

  return { form, choices, isDraft }
}
