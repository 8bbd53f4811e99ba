import { CheckProblemQueries } from '@/services/checkProblems'
import { type TreeNode, Utils } from '@/utils'
import type { ProblemFilterSheetValues } from './wishes'

type Row = Record<string, unknown>

interface Choice {
  title: string
  load: (project: string) => Promise<object[]>
  /** `name`, `id` and `parent` are the fields that hold a row's title, its id and the id of its parent row. */
  name: string
  id: string
  parent?: string
  chosen: (name: string, id: string) => Partial<ProblemFilterSheetValues>
  failure?: string
}

const OrderBy = 'CreateTime asc'

/** The filters of the sheet whose values are chosen from a list or tree, and how to load it. */
const choices = {
  batch: {
    title: '选择检查批次',
    load: (project) => CheckProblemQueries.GetAtuhCheckBatchList({ ProjectGuidList: [project] }),
    name: 'CheckBatchName',
    id: 'CheckBatchID',
    chosen: (checkBatchValue, CheckBatchID) => ({ checkBatchValue, CheckBatchID }),
  },
  item: {
    title: '选择检查项',
    load: () => CheckProblemQueries.GetListCheckItem({ OrderBy }),
    name: 'CheckItemName',
    id: 'CheckItemID',
    parent: 'ParentCheckItemID',
    chosen: (checkItemValue, CheckItemID) => ({ checkItemValue, CheckItemID }),
  },
  profession: {
    title: '选择专业项',
    load: () => CheckProblemQueries.GetProfessionList({ PostContent: { OrderBy } }),
    name: 'ProfessionName',
    id: 'ProfessionID',
    chosen: (ProfessionName, ProfessionID) => ({ ProfessionName, ProfessionID }),
    failure: '获取专业项失败',
  },
} satisfies Record<string, Choice>

export type FilterChoiceKind = keyof typeof choices

export const filterChooserSettings = (kind: FilterChoiceKind): Choice => choices[kind]

export async function loadFilterChoices(kind: FilterChoiceKind, project: string): Promise<TreeNode<Row>[]> {
  const { load, name, id, parent } = filterChooserSettings(kind)
  return Utils.transformTreeData((await load(project)) as Row[], name, 'desc', id, parent)
}

export function toFilterSheetValues(
  kind: FilterChoiceKind,
  { title, obj }: TreeNode<Row>,
): Partial<ProblemFilterSheetValues> {
  const { id, chosen } = filterChooserSettings(kind)
  return chosen(String(title), String(obj[id]))
}
