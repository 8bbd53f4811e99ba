import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { returnResultTo } from '@/components/chooser'
import {
  type FormCheck,
  type Form,
  createLocalRecordDraftOptions,
  createRequiredNestedFieldCheck,
  textUnlessRefusedOrPhotosLost,
  useForm,
} from '@/components/form'
import { readHandedOverRecord } from '@/components/handOver'
import { requiredPhotoTypesCheck } from '@/components/PicAdd/photoGroups'
import { SUBMITTING_TEXT } from '@/components/photoUpload'
import { NativeUtil } from '@/native'
import { noteUnsavedPhotos, movePhotosToAlbum } from '@/native/photos/album'
import type { RequestedPhotoGroup } from '@/native/photos/gridPhotos'
import { useQuery } from '@/router/query'
import type { NewPilePosition } from '@/services/pileFoundation'
import {
  type ChosenPileType,
  type PileDraft,
  pileDrafts,
  type PileFields,
  type PileFormValues,
} from '@/services/pileFoundation/drafts'
import { currentProject } from '@/services/projects'
import { loadPilePhotoGroups, usePileChoosers } from './pileChoices'
import { pilePhotosToSend, sendPile } from './sending'

const PILE_ADD_CACHE = 'PILE_ADD_CACHE'
/** In ms. The form opens after this time even if the photo types are still loading. */
const PATIENCE = 3000

/** Values of the last pile, with which the form for the next pile begins: they are often the same. */
interface LastPile {
  form: Omit<PileFields, 'PilingNo' | 'Remark'>
  pileTypeObj: ChosenPileType
}

const emptyFields: PileFields = {
  PilingNo: null,
  PilingTypeID: null,
  PilingTypeName: null,
  PilingRadiusID: null,
  PilingRadiusName: null,
  PileMachineNo: null,
  Remark: null,
}

const NO_PHOTO = '需要至少拍摄或选择一张图片'

export const pileFormChecks: readonly FormCheck<PileFormValues>[] = [
  requiredPhotoTypesCheck,
  // Without a pile type the form has no field for photos: this check points to the type instead.
  [(values) => pilePhotosToSend(values).length || values.form.PilingTypeID, NO_PHOTO, 'PilingTypeID'],
  [(values) => pilePhotosToSend(values).length, NO_PHOTO, 'imgTree'],
  createRequiredNestedFieldCheck('form', 'PilingNo', '请输入桩基编号'),
  createRequiredNestedFieldCheck('form', 'PilingTypeID', '请选择桩基类型'),
  createRequiredNestedFieldCheck('form', 'PilingRadiusID', '请选择桩径'),
  createRequiredNestedFieldCheck('form', 'PileMachineNo', '请输入桩机编号'),
]

function rememberPile({ form: known, pileTypeObj }: PileFormValues) {
  const { PilingTypeID, PilingTypeName, PilingRadiusID, PilingRadiusName, PileMachineNo } = known
  const form = { PilingTypeID, PilingTypeName, PilingRadiusID, PilingRadiusName, PileMachineNo }
  NativeUtil.storage(PILE_ADD_CACHE, { form, pileTypeObj } satisfies LastPile)
}

const late = () => new Promise<'late'>((resolve) => setTimeout(() => resolve('late'), PATIENCE))

/** The form for accepting a pile at a point of the drawing. The pile is sent, or saved as a draft. */
export function usePileAcceptanceForm() {
  const query = useQuery({ session: 'text', saveLocalTime: 'number', parent: 'text', call: 'text' })
  const isDraft = Boolean(query.saveLocalTime)
  let firstSaved = query.saveLocalTime || 0
  const key = () => (firstSaved ||= Date.now())

  const draftOf = (values: PileFormValues): PileDraft => ({
    ...values,
    session: query.session,
    ProjectID: values.project?.ProID ?? '',
    saveLocalTime: key(),
  })
  const kept = createLocalRecordDraftOptions(pileDrafts, draftOf)

  async function readDraft(sessionData: NewPilePosition | null): Promise<PileFormValues> {
    const { form, imgTree, imgList, pileTypeObj, project, sessionData: stored } = await kept.open(query.saveLocalTime)
    return { form, imgTree, imgList, pileTypeObj, project, sessionData: stored ?? sessionData }
  }

  async function loadRecord(): Promise<Partial<PileFormValues>> {
    const sessionData = query.session ? readHandedOverRecord<NewPilePosition>(query.session) : null
    if (isDraft) return readDraft(sessionData)
    const last = NativeUtil.storage<LastPile>(PILE_ADD_CACHE)
    if (!last?.form.PilingTypeID) return { sessionData }
    const loading = loadPilePhotoGroups(last.form.PilingTypeID)
    const groups = await Promise.race([loading, late()])
    if (groups === 'late') void loading.then(showLate(last.form.PilingTypeID))
    return {
      sessionData,
      form: { ...emptyFields, ...last.form },
      pileTypeObj: last.pileTypeObj,
      imgTree: Array.isArray(groups) ? groups : [],
    }
  }

  /** Shows photo types that have loaded late, unless the user has added photos or changed the pile type since. */
  const showLate = (type: string) => (groups: RequestedPhotoGroup[] | null) => {
    const { values } = form
    if (groups && values.form.PilingTypeID === type && !pilePhotosToSend(values).length) values.imgTree = groups
  }

  // Photos removed from a draft move to the album only at the next start of the app: the user may still discard his
  // changes, and the draft then needs them.
  const choices = usePileChoosers(
    () => form.values,
    (photos) => (isDraft ? noteUnsavedPhotos(photos) : movePhotosToAlbum(photos).catch(logFailure)),
  )

  const form: Form<PileFormValues> = useForm<PileFormValues>({
    values: {
      form: emptyFields,
      imgTree: [],
      imgList: [],
      pileTypeObj: {},
      project: currentProject(),
      sessionData: null,
    },
    loadRecord,
    loadFailure: '获取草稿失败',
    checks: pileFormChecks,
    onSubmit: rememberPile,
    send: (values, tell) => sendPile(values, key(), tell),
    draft: { ...kept.draft, onLeave: 'drop' },
    done() {
      NativeUtil.triggerIn('index', EventUtil.ENUMS.REFRESH_LIST)
      returnResultTo(query.parent, query.call)
    },
    texts: {
      waiting: SUBMITTING_TEXT,
      sent: '',
      failed: textUnlessRefusedOrPhotosLost('提交失败'),
      draftFailed: '保存草稿失败',
    },
  })

  return { form, choices, isDraft }
}
