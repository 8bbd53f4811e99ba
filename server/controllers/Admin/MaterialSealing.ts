import type { SealingFilter, SealingToSave } from '../../../src/services/materialSealing/records'
import { action, paged } from '../../action'
import { updateSample, findSamples, readSample, registerSample } from '../../work/materialSealings'

export const right = '800111'

export const GetPage = action<SealingFilter | null>((call) => paged(findSamples(call, call.content), call.page))
export const GetMaterialSealingModel = action<string>((call) => readSample(call, call.content))
export const Create = action<SealingToSave>((call) => registerSample(call, call.content))
export const Update = action<SealingToSave>((call) => updateSample(call, call.content))
