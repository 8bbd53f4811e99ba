import { toRaw } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { isOffline } from '@/app/online'
import { type Form, newSaveLocalTime, type FormOutcome, useForm } from '@/components/form'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { currentProject } from '@/services/projects'
import type { LocalStation, StationRecord } from '@/services/stationManagement'
import {
  type ChosenType,
  emptyStation,
  loadStoredStationRecord,
  loadStationDraft,
  stationPlaceFields,
} from '@/services/stationManagement/form'
import type { StationFloorOrRoom } from '@/services/stationManagement/parts'
import {
  deleteSentStation,
  deleteStationDraft,
  discardStationDraft,
  saveStation,
} from '@/services/stationManagement/store'
import { SupervisorLogCreate } from '@/services/stationManagement/upload'
import { UNANSWERED_FORM_EVENT_DATA } from '@/sync/storedLists'
import { Utils } from '@/utils'
import { isSameContent } from '@/utils/threeWay'
import { UserError } from '@/utils/userError'

const { REFRESH_LIST, CHECK_UPLOADED, BACK_BUTTON } = EventUtil.ENUMS
const LIST = 'stationManagementIndex'

/** Reads and removes the place that the user has chosen on the page before. */
function takePlace() {
  const part = NativeUtil.storage<StationFloorOrRoom>('stationParts')
  NativeUtil.storage('stationParts', null)
  return part && stationPlaceFields(part)
}

function newStation(place: ReturnType<typeof takePlace>): StationRecord {
  const type = NativeUtil.session<ChosenType>('selectStationParts')
  if (!type) throw new Error('no type of side station was chosen')
  const { ProID: ProjectID = null, ProName: ProjectName = null } = currentProject() ?? {}
  const station = emptyStation()
  return { ...station, SupervisorLog: { ...station.SupervisorLog, ...place, ...type, ProjectID, ProjectName } }
}

/**
 * What a user can enter in a record, to find out whether he has changed it. Leaves out what the pages for verdicts and
 * values change by themselves: progress texts, such as "0/7" before the first value, and details of their entries.
 */
const userInput = ({ SupervisorLog, ConstructionList, CheckDataList, CheckProblemList }: StationRecord) => ({
  log: { ...SupervisorLog, ConstructionDescription: null, CheckDataDescription: null, CheckProblemDescription: null },
  verdicts: ConstructionList.map((entry) => entry.SupervisorLogConstructionID),
  values: CheckDataList.map((value) => [value.SupervisorLogCheckDataID, value.TargetValue]),
  problems: CheckProblemList,
})

/**
 * Shows a `UserError`, which tells about failed files, and throws its cause. The form shows a message about the cause.
 */
const tellFiles = (error: unknown): never => {
  if (!(error instanceof UserError)) throw error
  shell.toast(error.message)
  throw error.cause
}

/** The form for a record of a supervised work step. It is sent at once, or with the next synchronisation. */
export function useStationForm() {
  const query = useQuery({ saveLocalTime: 'text', ID: 'text', path: 'text', pathIds: 'text' })
  const saveLocalTime = query.saveLocalTime || newSaveLocalTime()
  /** The stored version to which the draft returns when the user leaves without saving. */
  let kept: LocalStation | undefined
  /** The record without the user's changes; undefined for the draft of a new record. */
  let original: StationRecord | undefined
  let knownVersions: LocalStation['knownVersions']
  let isSent = false

  const local = (station: StationRecord, missionStatus: number): LocalStation => ({
    ...station,
    saveLocalTime,
    missionStatus,
    knownVersions,
  })

  async function loadRecord(): Promise<StationRecord> {
    const place = takePlace()
    if (query.saveLocalTime) {
      const { missionStatus, ...draft } = await loadStationDraft(query.saveLocalTime)
      const { SupervisorLog, ConstructionList, CheckDataList, CheckProblemList } = draft
      const station = { SupervisorLog, ConstructionList, CheckDataList, CheckProblemList }
      // The stored version may have arrived: a synchronisation got no response, or the phone stopped while sending.
      knownVersions = draft.knownVersions && [...draft.knownVersions, station]
      kept = local(station, missionStatus)
      if (query.ID) original = await loadStoredStationRecord(query.ID).catch(() => undefined)
      return station
    }
    original = query.ID ? await loadStoredStationRecord(query.ID) : newStation(place)
    if (query.ID) knownVersions = [original]
    return original
  }

  const isUntouched = (station: StationRecord) =>
    original !== undefined && isSameContent(userInput(station), userInput(original), true)

  /** Replaces the stored draft by `kept`, or deletes it. */
  const storeKept = () => (kept ? saveStation(kept) : discardStationDraft({ saveLocalTime }))

  function finish(outcome: FormOutcome) {
    const closing = query.pathIds.split(',')
    for (const view of shell.views.all()) if (closing.includes(view.id)) view.close('none')
    // Makes the list download the records if the server may have this one, although the phone got no response. This is
    // also possible after the draft was deleted.
    const isLost = outcome === 'removed' || (outcome === 'sent' && !isSent)
    NativeUtil.triggerIn(
      query.pathIds ? LIST : query.path,
      REFRESH_LIST,
      isLost ? UNANSWERED_FORM_EVENT_DATA : undefined,
    )
    if (outcome === 'queued') NativeUtil.triggerIn('index', CHECK_UPLOADED)
    EventUtil.trigger(BACK_BUTTON, { answered: true })
  }

  async function queue(station: StationRecord) {
    const hadNetwork = !isOffline()
    await saveStation(local(station, 200)).catch((cause: unknown) => {
      throw new UserError('保存失败', { cause })
    })
    shell.toast(hadNetwork ? '已保存为待上传' : '当前无网络，已保存为待上传')
  }

  async function send(station: StationRecord, tell: (progress: string) => void) {
    await SupervisorLogCreate(local(station, 0), (percent) => tell(`正在上传${percent}%`)).catch(tellFiles)
    isSent = true
  }

  async function remove() {
    const station = local(Utils.objectCopy(toRaw(form.values)), 0)
    if (isSent) return deleteSentStation(station)
    await deleteStationDraft(station).catch((cause: unknown) => {
      throw new UserError('删除草稿失败!', { cause })
    })
  }

  const form: Form<StationRecord> = useForm<StationRecord>({
    values: emptyStation(),
    loadRecord,
    loadFailure: (error) => (error instanceof UserError ? error.message : '数据出现异常'),
    checks: [
      [({ SupervisorLog: log }) => log.position, '请填写部位', 'position'],
      [({ SupervisorLog: log }) => log.StartTime, '请填写开始时间', 'StartTime'],
      [({ SupervisorLog: log }) => log.IsCompleted || log.HandoverID, '请选择交接人', 'HandoverID'],
      [({ SupervisorLog: log }) => !log.IsCompleted || log.CompleteTime, '请填写完成时间', 'CompleteTime'],
    ],
    send,
    queue,
    draft: {
      // An unchanged record of the server is no draft: a draft would hide what colleagues add to the record.
      save: (station) =>
        query.ID && isUntouched(station) ? discardStationDraft({ saveLocalTime }) : saveStation(local(station, 0)),
      remove,
      undo: storeKept,
      onNoResponse(station) {
        knownVersions &&= [...knownVersions, station]
        if (kept) kept = local(station, 0)
        // From now on, even the original values are a change: the server may have stored the sent ones.
        original = undefined
      },
      onLeave: 'ask',
      // Asks about a new record even without further input: choosing the type and place has taken the user some time.
      // In a reopened record, checks that `keep` has stored need no question.
      hasWork: (station, hasChanged) =>
        query.saveLocalTime || query.ID
          ? hasChanged && !(kept ? isSameContent(local(station, 0), kept) : isUntouched(station))
          : form.ready,
      deleteQuestion: ['草稿', '是否删除草稿？'],
    },
    done: finish,
    texts: {
      queued: '保存成功!',
      drafted: '保存成功!',
      removed: '已删除该草稿!',
      unsaved: '是否保存？',
    },
  })

  /** Stores what the user has entered on another page. It stays even if he leaves the form without saving. */
  function keep() {
    const station = toRaw(form.values)
    // Entries that the user has removed again leave no draft.
    kept = isUntouched(station) ? undefined : local(Utils.objectCopy(station), 0)
    storeKept().catch(logFailure)
  }

  return { form, keep, isDraft: Boolean(query.saveLocalTime) }
}
