import type { OwnRecords } from '../../../../src/services/stationManagement/copies'
import { STATION_STATUS } from '../../../../src/services/stationManagement/records'
import { action, paged, refuse } from '../../../action'
import { type ChangesRequest, changedRowsForUser, rowsOfLeftProjects, lastDownloadTime } from '../../../company/changes'
import { filterRows } from '../../../company/lists'
import { checkProblems, problemAnswer } from '../../../work/checkProblems'
import { present } from '../../../work/stationManagement/merging'
import {
  changeWatch,
  logOf,
  openProblems,
  problemsOf,
  startWatch,
  type Watch,
  watches,
  type WatchWish,
} from '../../../work/stationManagement/watches'

export const Create = action<WatchWish>((call) => startWatch(call, call.content))
export const Update = action<WatchWish>((call) => changeWatch(call, call.content))

/** Of many thousands only those on the page are made up. */
export const GetPage = action<Record<string, unknown> | null>((call) => {
  const rows = call.store
    .table(watches)
    .all()
    .map(({ SupervisorLogID, ProjectID, end: { Status }, facts: { CreateTime } }) => ({
      SupervisorLogID,
      ProjectID,
      Status,
      CreateTime,
    }))
  const { Items, ...page } = paged(filterRows(rows, call.content), call.page)
  const open = openProblems(call.store)
  return { ...page, Items: Items.map((row) => logOf(call.store.table(watches).get(row.SupervisorLogID)!, open)) }
})

export const Get = action<string>(({ content, store }) => {
  const watch = store.table(watches).get(content) ?? refuse('该旁站记录不存在')
  return {
    SupervisorLog: logOf(watch, openProblems(store)),
    ConstructionList: present(watch.entries),
    CheckDataList: present(watch.values),
    CheckProblemList: problemsOf(store, content).map(problemAnswer),
  }
})

/** What the asker has started or was handed, as far as it or its problems have changed. Nobody works on a void one. */
export const SynchronizeMyList = action<ChangesRequest>((call): OwnRecords => {
  const {
    store,
    asker: { account },
  } = call
  const isOwn = ({ people }: Watch) => people.includes(account.ID)
  const ofProblems = new Set(
    store
      .table(checkProblems)
      .changedSince(lastDownloadTime(call.content))
      .map(({ CheckBatchID }) => CheckBatchID),
  )
  const changed = new Map(
    [
      ...store
        .table(watches)
        .all()
        .filter((watch) => ofProblems.has(watch.SupervisorLogID))
        .map((watch) => ({ ...watch, IsDeleted: false })),
      ...changedRowsForUser(call, watches, 'ProjectID'),
      ...rowsOfLeftProjects(call, watches, 'ProjectID').map((watch) => ({ ...watch, IsDeleted: true })),
    ]
      .filter(isOwn)
      .map((watch) => [watch.SupervisorLogID, watch]),
  )
  const rows = [...changed.values()].map((watch) => ({
    ...watch,
    IsDeleted: watch.IsDeleted || watch.end.Status === STATION_STATUS.VOID,
  }))
  const living = rows.filter(({ IsDeleted }) => !IsDeleted)
  const open = openProblems(store)
  return {
    SupervisorLogList: rows.map(({ IsDeleted, ...watch }) => ({ ...logOf(watch, open), IsDeleted })),
    ConstructionList: living.flatMap(({ entries }) => present(entries)),
    CheckDataList: living.flatMap(({ values }) => present(values)),
  }
})
