import { signedInUser } from '@/app/permissions'
import type { PagedResult } from '@/app/request'
import type { Page } from '@/app/request/actions'
import { HOUSE_STATUS } from './actions'
import { type Condition, join, readProblems, where } from './conditions'
import type { HomeCheckProblemModel } from './records'

/** Limits a list to problems that wait for the user himself, or for his organisation. */
export const HOUSE_RANGE = { OWN: 1, ORGANISATION: 2 } as const

/** Filter for the house problems on the phone. Absent fields are ignored. */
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
    // Some problems have only the name of their building, not its id.
    ...(building
      ? [join([where({ BuildingID: building.BuildingID }), where({ BuildingName: building.BuildingName })], 'OR')]
      : []),
  ])
}

/** SQL for a column's text as the user sees it: empty for null, and without the mark that is stored before digits. */
const textOf = (column: string) =>
  `CASE WHEN ${column} IS NULL OR ${column} LIKE 'object:%' THEN '' ELSE ltrim(${column}, char(16)) END`
const supplement = textOf('ProblemSupplement')
const SHOWN_TEXT = `${textOf('ProblemDescription')} || CASE WHEN ${supplement} = '' THEN '' ELSE ' ' || ${supplement} END`

const holding = (search: string): Condition => ({
  placeholder: `(instr(${SHOWN_TEXT}, ?) OR instr(${textOf('CheckItemName')}, ?))`,
  values: [search, search],
})

/** Reads a page of the house problems on the phone that wait to be rectified, the newest first. */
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

/** Counts the house problems of a project that wait for the user himself. */
export const countOwnHouseProblems = async (ProID: string): Promise<number> =>
  (await readProblems<{ count: number }>('count(*) AS count', conditionOf({ ProID, range: HOUSE_RANGE.OWN })))[0]
    ?.count ?? 0
