import { signedInUser } from '@/app/permissions'
import type { PagedResult } from '@/app/request'
import type { Page } from '@/app/request/actions'
import { HOUSE_STATUS } from './actions'
import { type Condition, join, readProblems, where } from './conditions'
import type { HomeCheckProblemModel } from './records'

/** Whose problems a list shows. */
export const HOUSE_RANGE = { OWN: 1, ORGANISATION: 2 } as const

/** What a list of the phone's problems is narrowed by; what is absent doesn't count. */
export interface StoredFilter {
  ProID: string
  building?: { BuildingID: string; BuildingName: string }
  BuildingUnitName?: string
  FloorName?: string
  CheckProblemType?: number
  range?: number
}

function conditionOf({ building, range, ...fields }: StoredFilter): Condition {
  const user = signedInUser()
  const wanted = Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined))
  return join([
    where({
      Status: HOUSE_STATUS.OPEN,
      ...wanted,
      ...(range === HOUSE_RANGE.OWN && { RectificationID: user?.ID ?? '' }),
      ...(range === HOUSE_RANGE.ORGANISATION && { RectificationOrgID: user?.OrgModel.id ?? '' }),
    }),
    // Some problems know their building by its name alone.
    ...(building
      ? [join([where({ BuildingID: building.BuildingID }), where({ BuildingName: building.BuildingName })], 'OR')]
      : []),
  ])
}

/** A text as its reader sees it, without the sign that the database sets before one of digits; an absent one is empty. */
const textOf = (column: string) =>
  `CASE WHEN ${column} IS NULL OR ${column} LIKE 'object:%' THEN '' ELSE ltrim(${column}, char(16)) END`
const supplement = textOf('ProblemSupplement')
const SHOWN_TEXT = `${textOf('ProblemDescription')} || CASE WHEN ${supplement} = '' THEN '' ELSE ' ' || ${supplement} END`

const holding = (search: string): Condition => ({
  placeholder: `(instr(${SHOWN_TEXT}, ?) OR instr(${textOf('CheckItemName')}, ?))`,
  values: [search, search],
})

/** Those that wait for their rectification, the newest first. */
export async function storedHouseProblems(
  filter: StoredFilter,
  search: string,
  { PageNumber, PageSize }: Page,
): Promise<PagedResult<HomeCheckProblemModel>> {
  const condition = search ? join([conditionOf(filter), holding(search)]) : conditionOf(filter)
  const [[{ count } = { count: 0 }], Items] = await Promise.all([
    readProblems<{ count: number }>('count(*) AS count', condition),
    readProblems<HomeCheckProblemModel>('*', condition, 'ORDER BY CreateTime DESC, rowid LIMIT ? OFFSET ?', [
      PageSize,
      (PageNumber - 1) * PageSize,
    ]),
  ])
  return { Items, CurrentPage: PageNumber, TotalPages: Math.ceil(count / PageSize), TotalItems: count }
}

export const storedHouseProblemIds = async (filter: StoredFilter): Promise<string[]> =>
  (
    await readProblems<Pick<HomeCheckProblemModel, 'HomeCheckProblemID'>>('HomeCheckProblemID', conditionOf(filter))
  ).map(({ HomeCheckProblemID }) => HomeCheckProblemID)

/** How many of a project wait for the user himself. */
export const countOwnHouseProblems = async (ProID: string): Promise<number> =>
  (await readProblems<{ count: number }>('count(*) AS count', conditionOf({ ProID, range: HOUSE_RANGE.OWN })))[0]
    ?.count ?? 0
