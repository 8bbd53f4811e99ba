import type {
  WorkerFilter,
  WorkerRegistration,
  WorkerSearch,
} from '../../../../src/services/epidemicPrevention/records'
import { action, createPagedResult } from '../../../action'
import { countWorkerArrivals } from '../../../work/arrivals'
import {
  countWorkersByReturn,
  countWorkers,
  findWorkers,
  readWorker,
  registerWorker,
  updateWorker,
} from '../../../work/siteWorkers'

export const right = '800401'

export const GetSimplePageList = action<WorkerSearch>((call) =>
  createPagedResult(findWorkers(call, call.content), call.page),
)
export const GetTypeNumber = action<{ ProjectID: string } & WorkerFilter>((call) => countWorkers(call, call.content))
export const GetCount = action<{ ProjectID: string; IsRework?: boolean }>((call) =>
  countWorkersByReturn(call, call.content),
)
export const GetDetaile = action<string>((call) => readWorker(call, call.content))
export const Create = action<WorkerRegistration>(registerWorker)
export const Update = action<WorkerRegistration>(updateWorker)

export const GetPostArrivalSituationList = action(countWorkerArrivals)
