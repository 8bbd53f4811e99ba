import { signedInUser } from '@/app/permissions'
import type { PagedResult } from '@/app/request'
import type { PagingFields } from '@/app/request/actions'
import { CREATE_TIME_ORDER } from '@/services/storedList'
import { HOUSE_PROBLEM_STATUS } from './actions'
import { type SqlCondition, joinConditions, readHouseProblemRows, sqlCondition } from './conditions'
import type { HomeCheckProblemModel } from './records'

/** Limits a list to problems that wait for the user himself, or for his organisation. */
export const HOUSE_PROBLEM_RANGE = { OWN: 1, ORGANISATION: 2 } as const

/** Filter for the house problems on the phone. Absent fields are ignored. */
export interface StoredHouseFilter {
  ProID: string
  building?: { BuildingID: string; BuildingName: string }
  BuildingUnitName?: string
  FloorName?: string
  CheckProblemType?: number
  range?: number
  /** A part of the problem's description or check item. */
  search?: string
}

/** SQL for a column's text as the user sees it: empty for null, and without the mark that is stored before digits. */
const textOf = (column: string) =>
  `CASE WHEN ${column} IS NULL OR ${column} LIKE 'object:%' THEN '' ELSE ltrim(${column}, char(16)) END`
const supplement = textOf('ProblemSupplement')
const SHOWN_TEXT = `${textOf('ProblemDescription')} || CASE WHEN ${supplement} = '' THEN '' ELSE ' ' || ${supplement} END`

const holding = (search: string): SqlCondition => ({
  placeholder: `(instr(${SHOWN_TEXT}, ?) OR instr(${textOf('CheckItemName')}, ?))`,
  values: [search, search],
})

function conditionOf({ building, range, search, ...fields }: StoredHouseFilter): SqlCondition {
  const user = signedInUser()
  const wanted = Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined))
  return joinConditions([
    sqlCondition({
      Status: HOUSE_PROBLEM_STATUS.OPEN,
      ...wanted,
      ...(range === HOUSE_PROBLEM_RANGE.OWN && { RectificationID: user?.ID ?? '' }),
      ...(range === HOUSE_PROBLEM_RANGE.ORGANISATION && { RectificationOrgID: user?.OrgModel.id ?? '' }),
    }),
    // Some problems have only the name of their building, not its id.
    ...(building
      ? [
          joinConditions(
            [sqlCondition({ BuildingID: building.BuildingID }), sqlCondition({ BuildingName: building.BuildingName })],
            'OR',
          ),
        ]
      : []),
    ...(search ? [holding(search)] : []),
  ])
}

/** Reads a page of the house problems on the phone that wait to be rectified, the newest first. */
export async function storedHouseProblems(
  filter: StoredHouseFilter,
  { PageNumber, PageSize }: PagingFields,
): Promise<PagedResult<HomeCheckProblemModel>> {
  const condition = conditionOf(filter)
  const [[{ count } = { count: 0 }], Items] = await Promise.all([
    readHouseProblemRows<{ count: number }>('count(*) AS count', condition),
    readHouseProblemRows<HomeCheckProblemModel>(
      '*',
      condition,
      `ORDER BY ${CREATE_TIME_ORDER} DESC, rowid LIMIT ? OFFSET ?`,
      [PageSize, (PageNumber - 1) * PageSize],
    ),
  ])
  return { Items, CurrentPage: PageNumber, TotalPages: Math.ceil(count / PageSize), TotalItems: count }
}

export const storedHouseProblemIds = async (filter: StoredHouseFilter): Promise<string[]> =>
  (
    await readHouseProblemRows<Pick<HomeCheckProblemModel, 'HomeCheckProblemID'>>(
      'HomeCheckProblemID',
      conditionOf(filter),
    )
  ).map(({ HomeCheckProblemID }) => HomeCheckProblemID)

/** Counts the house problems of a project that wait for the user himself. */
export const countOwnHouseProblems = async (ProID: string): Promise<number> =>
  (
    await readHouseProblemRows<{ count: number }>(
      'count(*) AS count',
      conditionOf({ ProID, range: HOUSE_PROBLEM_RANGE.OWN }),
    )
  )[0]?.count ?? 0
