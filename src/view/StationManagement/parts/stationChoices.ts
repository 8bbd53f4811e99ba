import { shell } from '@shell'
import { choose, usePageOpenerWithChangeListener } from '@/components/choose'
import { choosePerson } from '@/components/choosePeople'
import { NativeUtil } from '@/native'
import type { PlanMark } from '@/services/checkProblems'
import {
  measuredValuesProgress,
  STATION_CHILD_PAGES,
  type ConstructionEntry,
  judgedItemsProgress,
  putStationConstructionsInSession,
  putStationProblemsInSession,
  putStationMeasurementsInSession,
  type MeasuredValue,
  problemFieldsOfStation,
  foundProblemsProgress,
  readStationProblemsInSession,
  type StationCheckAnswer,
  type StationRecord,
  type SupervisorLog,
} from '@/services/stationManagement'
import { isStationAtPlace, stationPlaceFields, stationCompletionChanges } from '@/services/stationManagement/form'
import type { StationFloorOrRoom } from '@/services/stationManagement/parts'
import { moveProblemsToStationPlace } from '@/services/stationManagement/problems'
import { readStationCopy } from '@/services/stationManagement/store'

/** Lets the user choose the place of the work step, marks on its plan and his successor, and complete the record. */
function useFacts(station: StationRecord) {
  const moveProblems = () => {
    station.CheckProblemList = moveProblemsToStationPlace(
      station.CheckProblemList,
      problemFieldsOfStation(station.SupervisorLog),
    )
  }

  async function choosePlace() {
    // Offers the places of the record's project: a draft may belong to another project than the current one.
    const part = await choose<StationFloorOrRoom>(
      'selectStationParts',
      { ProID: station.SupervisorLog.ProjectID },
      'station_position',
    )
    NativeUtil.storage('stationParts', null)
    if (!part) return
    const { SupervisorLog: log } = station
    const { ProjectPicTagJson } = log
    // Updates the fields even if the user has chosen the same place: its names may have changed.
    Object.assign(log, stationPlaceFields(part), isStationAtPlace(log, part) && { ProjectPicTagJson })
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
    const changes = stationCompletionChanges(station.SupervisorLog)
    if (changes) return Object.assign(station.SupervisorLog, changes)
    shell.toast('当前检查项事项未完成')
    return Object.assign(station.SupervisorLog, { Status: 1, CompleteTime: null })
  }

  return { choosePlace, mark, chooseSuccessor, switchCompletion }
}

/** Opens the pages for checks, values and problems. Each page returns its whole list, which is stored at once. */
function useChecks(station: StationRecord, keep: () => void) {
  const type = () => {
    const { SupervisorTypeID, SupervisorTypeName } = station.SupervisorLog
    return { SupervisorTypeID, SupervisorTypeName }
  }
  const { constructions, values, problems } = STATION_CHILD_PAGES

  function take(answered: Partial<StationRecord>, progress: Partial<SupervisorLog>) {
    Object.assign(station, answered)
    Object.assign(station.SupervisorLog, progress)
    keep()
  }

  const openConstructions = usePageOpenerWithChangeListener(
    constructions.event,
    ({ list, totol, unlisted = [] }: StationCheckAnswer<ConstructionEntry>) =>
      take({ ConstructionList: [...list, ...unlisted] }, { ConstructionDescription: judgedItemsProgress(list, totol) }),
  )
  const openValues = usePageOpenerWithChangeListener(
    values.event,
    ({ list, totol, unlisted = [] }: StationCheckAnswer<MeasuredValue>) =>
      take({ CheckDataList: [...list, ...unlisted] }, { CheckDataDescription: measuredValuesProgress(list, totol) }),
  )
  async function takeProblems() {
    const { SupervisorLog: log } = station
    const problems = readStationProblemsInSession()?.CheckProblemList ?? station.CheckProblemList
    station.CheckProblemList = problems
    // If there are no new problems, takes the text about older problems from the phone's copy of the server's record.
    const copy = problems.length || !log.SupervisorLogID ? null : await readStationCopy(log.SupervisorLogID)
    log.CheckProblemDescription = copy ? copy.SupervisorLog.CheckProblemDescription : foundProblemsProgress(problems)
    keep()
  }
  const openProblems = usePageOpenerWithChangeListener(problems.event, () => void takeProblems())

  return {
    checkConstructions() {
      putStationConstructionsInSession(station.ConstructionList)
      openConstructions(constructions.route, type())
    },
    measure() {
      putStationMeasurementsInSession(station.CheckDataList)
      openValues(values.route, type())
    },
    checkProblems() {
      putStationProblemsInSession({
        CheckProblemList: station.CheckProblemList,
        info: problemFieldsOfStation(station.SupervisorLog),
      })
      openProblems(problems.route, type())
    },
  }
}

export const useStationChoosers = (station: StationRecord, keep: () => void) => ({
  ...useFacts(station),
  ...useChecks(station, keep),
})
