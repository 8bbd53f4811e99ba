import { computed, watch } from 'vue'
import { isOffline } from '@/app/online'
import { signedInUser } from '@/app/permissions'
import { choose } from '@/components/choose'
import {
  findMistakeMessage,
  type Form,
  newSaveLocalTime,
  textUnlessRefusedOrPhotosLost,
  useForm,
} from '@/components/form'
import { useLeaveGuard } from '@/components/leaving'
import { useLoader, waitForLoaderData } from '@/components/list'
import { SUBMITTING_TEXT, uploadPhotos } from '@/components/photoUpload'
import { useOpenerReload } from '@/components/recordForm'
import { worksForOwner } from '@/config/organisations'
import { NativeUI } from '@/native/ui'
import { runWithWaitingLayer } from '@/native/waiting'
import { useQuery } from '@/router/query'
import type { Contractor } from '@/services/checkProblems'
import { lastEditorAndTime } from '@/services/edits'
import {
  AntiepidemicPersonnelRecordGetDetaile,
  emptyWorkerRegistration,
  NO_PHOTO_FIELDS,
  readPhotoRequirements,
  toWorkerRecord,
  workerRegistrationRules,
  type WorkerRegistrationValues,
  sendWorkerRegistration,
  travelVehicles,
  type WorkerPhoto,
  readWorkTypeSettings,
  workTypeTree,
} from '@/services/epidemicPrevention'
import { regionTable } from '@/services/epidemicPrevention/regions'
import { currentProject } from '@/services/projects'
import { readYesNoAnswer } from '@/utils/flags'
import { UserError } from '@/utils/userError'
import type { CascadeFieldGroup } from './CascadeField.vue'

type Entry = Pick<CascadeFieldGroup, 'text' | 'value'>

const entryOf = ({ RegionID, NameCn }: (typeof regionTable)[number]): Entry => ({
  text: NameCn,
  value: String(RegionID),
})
const provinces: CascadeFieldGroup[] = regionTable
  .filter(({ Layer }) => Layer === 1)
  .map((province) => ({
    ...entryOf(province),
    children: regionTable.filter(({ ParentID }) => ParentID === province.RegionID).map(entryOf),
  }))

const tradesOf = (types: Awaited<ReturnType<typeof readWorkTypeSettings>>): CascadeFieldGroup[] =>
  workTypeTree(types).map(({ title, obj, children }) => ({
    text: title,
    value: String(obj.ParameterExtValue ?? ''),
    children: children.map((child) => ({ text: child.title, value: String(child.obj.ParameterExtValue ?? '') })),
  }))

/**
 * Finds the chosen entries by their values, with their present names. Returns null if one of them no longer exists, or
 * nothing is chosen.
 */
function entriesAt(tree: readonly CascadeFieldGroup[], [top, below]: string[]): Entry[] | null {
  const branch = tree.find(({ value }) => value === top)
  if (!branch || !below) return branch ? [branch] : null
  const entry = branch.children.find(({ value }) => value === below)
  return entry ? [branch, entry] : null
}

/** A worker without a company gets that of the user, unless the user works for the owner. */
function withOwnUnit(person: WorkerRegistrationValues['person']): WorkerRegistrationValues['person'] {
  const user = signedInUser()
  if (worksForOwner(user) || person.SubordinateUnitsName) return person
  const { id = '', name = '' } = user?.OrgModel ?? {}
  return { ...person, SubordinateUnitsID: id, SubordinateUnitsName: name }
}

/**
 * Replaces the server's nulls by the values of an empty form. Fields that the form doesn't know are sent back
 * unchanged.
 */
const filledIn = <Part extends object>(empty: Part, stored?: Partial<Part> | null): Part => ({
  ...empty,
  ...Object.fromEntries(Object.entries(stored ?? {}).filter(([field, value]) => value !== null || !(field in empty))),
})

const departureOf = ([province, city]: readonly Entry[]) => ({
  ProvinceID: province?.value ?? '',
  ProvinceName: province?.text ?? '',
  CityID: city?.value ?? '',
  CityName: city?.text ?? '',
  StartingPoint: [province, city].flatMap((entry) => entry?.text ?? []).join('/'),
})

const placeIn = ({ ProvinceID, CityID }: WorkerRegistrationValues['travel']) =>
  [ProvinceID, CityID].filter(Boolean).map(String)

/**
 * Updates the names of province and city, which may have changed since the record was saved. This is done on reading,
 * so that it doesn't count as the user's change.
 */
function withPlaceNames(travel: WorkerRegistrationValues['travel']): WorkerRegistrationValues['travel'] {
  const place = entriesAt(provinces, placeIn(travel))
  return place ? { ...travel, ...departureOf(place) } : travel
}

async function stored(PRID: string): Promise<Partial<WorkerRegistrationValues>> {
  const worker = await AntiepidemicPersonnelRecordGetDetaile(PRID)
  const contact = filledIn(emptyWorkerRegistration.contact, worker.ContactHistoryModel)
  return {
    person: withOwnUnit(filledIn(emptyWorkerRegistration.person, worker.PersonnelRecordModel)),
    travel: withPlaceNames(filledIn(emptyWorkerRegistration.travel, worker.RecentTravelModel)),
    contact: { ...contact, IsStay: readYesNoAnswer(contact.IsStay), IsContact: readYesNoAnswer(contact.IsContact) },
    newestCheck: worker.DetectionInformationModel ?? null,
    head: worker.head,
    locusMap: worker.locusMap,
    reports: worker.reports,
  }
}

/**
 * Uploads the new photos. Returns the addresses of all photos, joined by commas: the ones already on the server come
 * first.
 */
async function addressesOf(
  photos: readonly WorkerPhoto[],
  what: string,
  tell: (progress: string) => void,
): Promise<string> {
  const fresh = photos.filter(({ onLine }) => !onLine)
  const files = fresh.length ? await uploadPhotos(fresh, tell, what) : []
  return [
    ...photos.flatMap(({ onLine, target }) => (onLine ? [target] : [])),
    ...files.map(({ Address }) => Address),
  ].join()
}

const sendPhotos = async ({ head, locusMap, reports }: WorkerRegistrationValues, tell: (progress: string) => void) => ({
  HeadImg: await addressesOf(head, '头像', tell),
  LocusMapImg: await addressesOf(locusMap, '人员轨迹图', tell),
  Imgs: await addressesOf(reports, '健康报告', tell),
})

interface FormValues extends WorkerRegistrationValues {
  saveLocalTime: string
}

async function send(values: FormValues, PRID: string, tell: (progress: string) => void) {
  const { ProID = '', ProName = '' } = currentProject() ?? {}
  const photos = await sendPhotos(values, tell)
  tell(SUBMITTING_TEXT)
  await sendWorkerRegistration(
    { ...(PRID && { PRID }), ProjectID: ProID, ProjectName: ProName, ...toWorkerRecord(values, photos) },
    values.saveLocalTime,
  )
}

/**
 * Keeps only the first picture in `head` and in `locusMap`: if two users have replaced a picture, the merged list holds
 * both.
 */
const withOnePicture = (values: FormValues): FormValues => ({
  ...values,
  head: values.head.slice(0, 1),
  locusMap: values.locusMap.slice(0, 1),
})

/** The form in which the user registers a worker or changes his data. */
export function useWorkerRegistrationForm() {
  const { id } = useQuery({ id: 'text' })
  const settings = useLoader({ silent: true, load: readPhotoRequirements })
  const types = useLoader({ silent: true, load: readWorkTypeSettings })
  const needs = computed(() => settings.data ?? NO_PHOTO_FIELDS)
  const trades = computed(() => tradesOf(types.data ?? []))
  const { done } = useOpenerReload()
  let isDone = false

  const checks = workerRegistrationRules(!id, () => needs.value)

  /** Reads again which photos the form needs, if that has failed so far. Returns false if one of them is missing. */
  async function confirmPhotos(values: WorkerRegistrationValues): Promise<boolean> {
    if (settings.data || isOffline()) return true
    if (!(await runWithWaitingLayer(() => waitForLoaderData(settings))))
      throw new UserError('获取照片要求失败，请稍后再提交')
    const isComplete = !findMistakeMessage(values, checks)
    // Submits again, so that the form shows the missing photo: it had no field for it before.
    if (!isComplete) setTimeout(() => void form.submit())
    return isComplete
  }

  useLeaveGuard({
    hasWork: () => form.ready && !isDone,
    isSure: async (onCreated) =>
      (await NativeUI.showDialog('提示', '是否退出当前页面', ['取消', '继续退出'], onCreated)) === 1,
    isSending: () => form.busy,
  })
  const form: Form<FormValues> = useForm<FormValues>({
    values: {
      ...emptyWorkerRegistration,
      saveLocalTime: newSaveLocalTime(),
      person: withOwnUnit(emptyWorkerRegistration.person),
    },
    ...(id && {
      loadRecord: () => stored(id),
      newest: {
        read: () => stored(id),
        sendPhotos,
        lastEditor: ({ person }) => lastEditorAndTime(person ?? {}),
        correctMerged: withOnePicture,
      },
      loadFailure: '获取失败',
    }),
    checks,
    confirmSending: confirmPhotos,
    send: (values, tell) => send(values, id, tell),
    texts: { failed: textUnlessRefusedOrPhotosLost('提交失败'), offline: '提交失败' },
    leavesWithoutAsking: true,
    done() {
      isDone = true
      done()
    },
  })
  const { values } = form

  function takeTrade(entries: readonly Entry[]) {
    const [type, parent] = [entries.at(-1), entries.length > 1 ? entries[0] : undefined]
    Object.assign(values.person, {
      WorkTypeID: type?.value ?? '',
      WorkTypeName: type?.text ?? '',
      WorkTypeParentID: parent?.value ?? '',
      WorkTypeParentName: parent?.text ?? '',
    })
  }

  const takeDeparture = (place: readonly Entry[]) => Object.assign(values.travel, departureOf(place))

  const trade = computed(() => [values.person.WorkTypeParentID, values.person.WorkTypeID].filter(Boolean).map(String))
  const departure = computed(() => placeIn(values.travel))

  /** Updates the names of the chosen trade when the list of trades has loaded. */
  watch(
    [() => form.ready, trades],
    () => {
      const named = entriesAt(trades.value, trade.value)
      if (form.ready && named) takeTrade(named)
    },
    { immediate: true },
  )

  return {
    form,
    needs,
    types,
    trades,
    provinces,
    trade,
    departure,
    takeTrade,
    takeDeparture,
    isNew: !id,
    /** Loads the trades again if that failed. Call it when the user opens their list. */
    askTrades() {
      if (types.failure) types.retry()
    },
    async chooseUnit() {
      const query = { ProID: currentProject()?.ProID ?? '', onLine: true, title: '选择所属单位', addOther: true }
      const unit = await choose<Contractor>('companyPage', query, '_d_p_s_c_c_b_k_')
      if (!unit) return
      Object.assign(values.person, {
        SubordinateUnitsID: unit.OrgID ?? '',
        SubordinateUnitsName: unit.ContractorsName ?? '',
      })
    },
    async chooseVehicle() {
      const vehicle = await NativeUI.showList(travelVehicles, 'name')
      if (vehicle) values.travel.Vehicle = vehicle.name
    },
  }
}
