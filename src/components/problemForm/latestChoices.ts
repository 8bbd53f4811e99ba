import { NativeUtil } from '@/native'
import { currentProject, readRememberedChoices } from '@/services/projects'
import { distinct } from '@/utils'
import type { ProblemValues } from './problemValues'

const CHOICES = 'LATELY_PROBLEM_DATA'
const DESCRIPTIONS = 'PROBLEM_DESCRIPTION_CACHE'
const MAX_DESCRIPTIONS = 5

/** The fields that a new problem takes over from the last one. */
const shared = [
  'ProID',
  'BuildingID',
  'BuildingName',
  'BuildingUnitID',
  'BuildingUnitName',
  'FloorID',
  'FloorName',
  'RoomID',
  'RoomName',
  'CheckItemID',
  'CheckItemName',
  'CheckProblemType',
  'ProjectPicUrl',
  'ContractorsID',
  'ContractorsName',
  'RectificationOrgID',
  'RectificationID',
  'RectificationName',
  'CcAccountStr',
  'CcAccountNameStr',
] as const

type Choices = Pick<ProblemValues, (typeof shared)[number]>

/** Returns the choices made for the last problem; none if that problem belongs to another project. */
export const choicesOfLastProblem = (ProID: string): Partial<Choices> =>
  readRememberedChoices<Choices>(CHOICES, ProID) ?? {}

/** Remembers the choices for the next problem. Ignores problems of other projects than the current one. */
export function rememberProblemChoices(values: ProblemValues) {
  if (values.ProID !== currentProject()?.ProID) return
  NativeUtil.storage(CHOICES, Object.fromEntries(shared.map((field) => [field, values[field]])))
}

export interface DescriptionWithLevel {
  ProblemDescription: string
  ProblemLevel: string | null
}

type Descriptions = Record<string, DescriptionWithLevel[]>

export const typedProblemDescriptions = (CheckItemID: string) =>
  NativeUtil.storage<Descriptions>(DESCRIPTIONS)?.[CheckItemID] ?? []

/** Remembers a description that the user has typed, to offer it for the same check item later. */
export function rememberTypedDescription({ CheckItemID, ProblemDescription, ProblemLevel }: ProblemValues) {
  const all = NativeUtil.storage<Descriptions>(DESCRIPTIONS) ?? {}
  const own = distinct(
    [{ ProblemDescription, ProblemLevel }, ...typedProblemDescriptions(CheckItemID)],
    'ProblemDescription',
  )
  NativeUtil.storage(DESCRIPTIONS, { ...all, [CheckItemID]: own.slice(0, MAX_DESCRIPTIONS) })
}
