import type { SealingFilter, SealingToSave } from '../../../src/services/materialSealing/records'
import { action, createPagedResult } from '../../action'
import {
  updateSealedSample,
  findSealedSamples,
  readSealedSample,
  registerSealedSample,
} from '../../work/materialSealings'

export const right = '800111'

export const GetPage = action<SealingFilter | null>((call) =>
  createPagedResult(findSealedSamples(call, call.content), call.page),
)
export const GetMaterialSealingModel = action<string>((call) => readSealedSample(call, call.content))
export const Create = action<SealingToSave>((call) => registerSealedSample(call, call.content))
export const Update = action<SealingToSave>((call) => updateSealedSample(call, call.content))
