import { shell } from '@shell'
import { choose, useNews } from '@/components/choose'
import { choosePerson } from '@/components/choosePeople'
import { NativeUtil } from '@/native'
import type { PlanMark } from '@/services/checkProblems'
import {
  checkDataProgress,
  CHILD_PAGES,
  type ConstructionEntry,
  constructionProgress,
  leaveConstructions,
  leaveProblems,
  leaveValues,
  type MeasuredValue,
  problemInfo,
  problemProgress,
  recordProblems,
  type StationCheckAnswer,
  type StationRecord,
  type SupervisorLog,
} from '@/services/stationManagement'
import { isThere, placeFields, switchedCompletion } from '@/services/stationManagement/form'
import type { StationPart } from '@/services/stationManagement/parts'
import { followRecord } from '@/services/stationManagement/problems'
import { readCopy } from '@/services/stationManagement/store'

/** Where the watch takes place, and who goes on with it. */
function useFacts(station: StationRecord) {
  const moveProblems = () => {
    station.CheckProblemList = followRecord(station.CheckProblemList, problemInfo(station.SupervisorLog))
  }

  async function choosePlace() {
    // A draft may belong to another project than the current one.
    const part = await choose<StationPart>(
      'selectStationParts',
      { ProID: station.SupervisorLog.ProjectID },
      'station_position',
    )
    NativeUtil.storage('stationParts', null)
    if (!part) return
    const { SupervisorLog: log } = station
    const { ProjectPicTagJson } = log
    // Its names may have changed since.
    Object.assign(log, placeFields(part), isThere(log, part) && { ProjectPicTagJson })
    moveProblems()
  }

  async function mark() {
    NativeUtil.session('markList', station.SupervisorLog.ProjectPicTagJson)
    const marks = await choose<PlanMark[]>(
      'markerPage',
      { planUrl: station.SupervisorLog.ProjectPicUrl },
      'station_marker',
    )
    NativeUtil.session('checkProblemSelectData', null)
    if (!marks) return
    station.SupervisorLog.ProjectPicTagJson = marks.length ? JSON.stringify(marks) : null
    moveProblems()
  }

  async function chooseSuccessor() {
    const person = await choosePerson({
      title: '选择交接人',
      noCreater: true,
      checkerValue: '',
      event: 'select_handover',
      searchStr: [null, { ProID: station.SupervisorLog.ProjectID ?? '' }],
    })
    if (person) Object.assign(station.SupervisorLog, { HandoverID: person.id, HandoverName: person.username })
  }

  function switchCompletion() {
    const changes = switchedCompletion(station.SupervisorLog)
    if (changes) return Object.assign(station.SupervisorLog, changes)
    shell.toast('当前检查项事项未完成')
    return Object.assign(station.SupervisorLog, { Status: 1, CompleteTime: null })
  }

  return { choosePlace, mark, chooseSuccessor, switchCompletion }
}

/** What was checked: each page of it hands back its whole list, which is stored at once. */
function useChecks(station: StationRecord, keep: () => void) {
  const type = () => {
    const { SupervisorTypeID, SupervisorTypeName } = station.SupervisorLog
    return { SupervisorTypeID, SupervisorTypeName }
  }
  const { constructions, values, problems } = CHILD_PAGES

  function take(answered: Partial<StationRecord>, progress: Partial<SupervisorLog>) {
    Object.assign(station, answered)
    Object.assign(station.SupervisorLog, progress)
    keep()
  }

  const openConstructions = useNews(
    constructions.event,
    ({ list, totol, unlisted = [] }: StationCheckAnswer<ConstructionEntry>) =>
      take(
        { ConstructionList: [...list, ...unlisted] },
        { ConstructionDescription: constructionProgress(list, totol) },
      ),
  )
  const openValues = useNews(values.event, ({ list, totol, unlisted = [] }: StationCheckAnswer<MeasuredValue>) =>
    take({ CheckDataList: [...list, ...unlisted] }, { CheckDataDescription: checkDataProgress(list, totol) }),
  )
  async function takeProblems() {
    const { SupervisorLog: log } = station
    const found = recordProblems()?.CheckProblemList ?? station.CheckProblemList
    station.CheckProblemList = found
    // Older problems of a record that the server has don't lie here: its copy tells of them.
    const copy = found.length || !log.SupervisorLogID ? null : await readCopy(log.SupervisorLogID)
    log.CheckProblemDescription = copy ? copy.SupervisorLog.CheckProblemDescription : problemProgress(found)
    keep()
  }
  const openProblems = useNews(problems.event, () => void takeProblems())

  return {
    checkConstructions() {
      leaveConstructions(station.ConstructionList)
      openConstructions(constructions.route, type())
    },
    measure() {
      leaveValues(station.CheckDataList)
      openValues(values.route, type())
    },
    checkProblems() {
      leaveProblems({ CheckProblemList: station.CheckProblemList, info: problemInfo(station.SupervisorLog) })
      openProblems(problems.route, type())
    },
  }
}

export const useStationChoices = (station: StationRecord, keep: () => void) => ({
  ...useFacts(station),
  ...useChecks(station, keep),
})
