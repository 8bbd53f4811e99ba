import type { HealthCheck, DetectionRecord } from '../../../../src/services/epidemicPrevention/records'
import { action, createPagedResult, Reply } from '../../../action'
import { addHealthCheck, correctHealthCheck, findHealthChecks } from '../../../work/siteWorkers'

export const right = '800401'

export const GetPage = action<{ PRID: string }>((call) =>
  createPagedResult(findHealthChecks(call, call.content.PRID), call.page),
)
export const Create = action<HealthCheck & { PRID: string }>((call) => new Reply({ Callback: addHealthCheck(call) }))
export const Update = action<DetectionRecord>(correctHealthCheck)
