import type { OwnStationRecords } from '../../../../src/services/stationManagement/copies'
import { STATION_STATUS } from '../../../../src/services/stationManagement/records'
import { action, createPagedResult, throwRefusal } from '../../../action'
import { type ChangesRequest, changedRowsForUser, rowsOfLeftProjects, lastDownloadTime } from '../../../company/changes'
import { filterRows } from '../../../company/lists'
import { checkProblems, createProblemResponse } from '../../../work/checkProblems'
import {
  updateStation,
  createSupervisorLog,
  countOpenStationProblems,
  findStationProblems,
  createStation,
  type StoredStation,
  stationRecords,
  type StationRequest,
} from '../../../work/stationManagement/watches'

export const Create = action<StationRequest>((call) => createStation(call, call.content))
export const Update = action<StationRequest>((call) => updateStation(call, call.content))

/** Creates complete records only for the requested page: there may be thousands of station records. */
export const GetPage = action<Record<string, unknown> | null>((call) => {
  const rows = call.store
    .table(stationRecords)
    .all()
    .map((watch) => ({ watch, ProjectID: watch.ProjectID, CreateTime: watch.facts.CreateTime }))
  const { Items, ...page } = createPagedResult(filterRows(rows, call.content), call.page)
  const open = countOpenStationProblems(call.store)
  return { ...page, Items: Items.map(({ watch }) => createSupervisorLog(watch, open)) }
})

export const Get = action<string>(({ content, store }) => {
  const watch = store.table(stationRecords).get(content) ?? throwRefusal('该旁站记录不存在')
  return {
    SupervisorLog: createSupervisorLog(watch, countOpenStationProblems(store)),
    ConstructionList: watch.entries,
    CheckDataList: watch.values,
    CheckProblemList: findStationProblems(store, content).map(createProblemResponse),
  }
})

/**
 * The station records that the user has started or taken over, if they or their problems have changed since his last
 * download. Void records and those of projects that his firm has left are marked as deleted.
 */
export const SynchronizeMyList = action<ChangesRequest>((call): OwnStationRecords => {
  const {
    store,
    asker: { account },
  } = call
  const isOwn = ({ people }: StoredStation) => people.includes(account.ID)
  const ofProblems = new Set(
    store
      .table(checkProblems)
      .changedSince(lastDownloadTime(call.content))
      .map(({ CheckBatchID }) => CheckBatchID),
  )
  const changed = new Map(
    [
      ...store
        .table(stationRecords)
        .all()
        .filter((watch) => ofProblems.has(watch.SupervisorLogID))
        .map((watch) => ({ ...watch, IsDeleted: false })),
      ...changedRowsForUser(call, stationRecords, 'ProjectID'),
      ...rowsOfLeftProjects(call, stationRecords, 'ProjectID').map((watch) => ({ ...watch, IsDeleted: true })),
    ]
      .filter(isOwn)
      .map((watch) => [watch.SupervisorLogID, watch]),
  )
  const rows = [...changed.values()].map((watch) => ({
    ...watch,
    IsDeleted: watch.IsDeleted || watch.end.Status === STATION_STATUS.VOID,
  }))
  const living = rows.filter(({ IsDeleted }) => !IsDeleted)
  const open = countOpenStationProblems(store)
  return {
    SupervisorLogList: rows.map(({ IsDeleted, ...watch }) => ({ ...createSupervisorLog(watch, open), IsDeleted })),
    ConstructionList: living.flatMap(({ entries }) => entries),
    CheckDataList: living.flatMap(({ values }) => values),
  }
})
