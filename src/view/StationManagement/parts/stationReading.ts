import { signedInUser } from '@/app/permissions'
import { NativeUtil } from '@/native'
import {
  STATION_CHILD_PAGES,
  putStationConstructionsInSession,
  putStationProblemsInSession,
  putStationMeasurementsInSession,
  problemPlaceInLines,
  stationProblemProgressText,
  type StationRecord,
} from '@/services/stationManagement'
import { type AnsweredStation, SupervisorLogGet } from '@/services/stationManagement/lists'
import { readStation } from '@/services/stationManagement/store'
import { MISSION_STATUS } from '@/sync/missionStatus'
import { UserError } from '@/utils/userError'

const OWN = { path: 'stationdetail' }

type Station = Omit<StationRecord, 'CheckProblemList'> & { CheckProblemList: { Status: number }[] }

/** Sets the text that describes the state of the record's problems. */
function withState({ SupervisorLog, ConstructionList, CheckDataList, CheckProblemList }: AnsweredStation): Station {
  const problems = CheckProblemList ?? []
  const log = { ...SupervisorLog, CheckProblemDescription: stationProblemProgressText(problems) }
  return { SupervisorLog: log, ConstructionList, CheckDataList, CheckProblemList: problems }
}

/**
 * Loads the record with this `saveLocalTime` from the phone. If that is empty, loads the one with this `ID` from the
 * server.
 */
export async function loadStation(saveLocalTime: string, ID: string): Promise<Station> {
  if (!saveLocalTime) {
    const answer = await SupervisorLogGet(ID)
    const { SupervisorLog: log } = answer
    return withState({ ...answer, SupervisorLog: { ...log, position: problemPlaceInLines(log) } })
  }
  const record = await readStation(saveLocalTime)
  if (!record) throw new UserError('这条记录已不在手机上，可能已经上传')
  return withState({ ...record, SupervisorLog: { ...record.SupervisorLog, CreaterName: signedInUser()?.UserName } })
}

/** Opens the pages of a record for reading. `ID` is empty for a record that waits on the phone. */
export function useStationSubpages(ID: string) {
  const queryOf = ({ SupervisorLog: { SupervisorTypeID } }: Station) => ({
    ...OWN,
    ...(ID ? { ID } : { missionStatus: MISSION_STATUS.WAITING, SupervisorTypeID }),
  })
  const open = ({ route, event }: (typeof STATION_CHILD_PAGES)[keyof typeof STATION_CHILD_PAGES], station: Station) =>
    NativeUtil.openPage(route, { ...queryOf(station), callEvent: event })

  return {
    marks(station: Station) {
      const { ProjectPicTagJson, ProjectPicUrl } = station.SupervisorLog
      NativeUtil.session('markList', ProjectPicTagJson)
      NativeUtil.openPage('markerPage', { ...queryOf(station), planUrl: ProjectPicUrl, onlyLook: true })
    },
    constructions(station: Station) {
      putStationConstructionsInSession(station.ConstructionList)
      open(STATION_CHILD_PAGES.constructions, station)
    },
    values(station: Station) {
      putStationMeasurementsInSession(station.CheckDataList)
      open(STATION_CHILD_PAGES.values, station)
    },
    problems(station: Station) {
      if (!ID)
        putStationProblemsInSession({ CheckProblemList: station.CheckProblemList as StationRecord['CheckProblemList'] })
      open(STATION_CHILD_PAGES.problems, station)
    },
  }
}
