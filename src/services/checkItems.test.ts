/*
 * Tests the tree of check items and the search in it against a real SQL database in memory. Before
 * each test, the same items and common problems are saved there. The search tests read the trees
 * back from the database, while the first test builds its tree directly from the rows.
 */
import { shell } from '@shell'
import { beforeEach, expect, it } from 'vitest'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import type { CheckItem } from './baseData'
import { createCheckItemTree, readCheckItemTrees, findCheckItems } from './checkItems'

const TOP = '00000000-0000-0000-0000-000000000000'

/**
 * Creates check items from paths such as "土建/钢筋工程/间距": trade, item, lower item. Each is a minute younger than the one
 * before.
 */
const itemsOf = (...paths: string[]): CheckItem[] =>
  paths.map((path, index) => {
    const [trade, ...names] = path.split('/') as [string, ...string[]]
    // The path serves as the id, so cutting off its last part gives the parent's id: "土建/钢筋工程/间距"
    // belongs to "土建/钢筋工程". An item directly below its trade gets `TOP`.
    return {
      CheckItemID: path,
      CheckItemName: names.at(-1)!,
      CheckItemType: trade === '安全' ? 2 : 1,
      ParentCheckItemID: names.length > 1 ? path.slice(0, path.lastIndexOf('/')) : TOP,
      ProfessionID: trade,
      ProfessionName: trade,
      CreateTime: `2024-03-01 09:${10 + index}:00`,
    }
  })

const items = itemsOf(
  '土建/钢筋工程',
  '土建/钢筋工程/间距',
  '土建/钢筋工程/PVC垫块',
  '安装/水电',
  '土建/砌体',
  '安全/临边',
  '安全/临边/间距',
)

/**
 * The description doubles as the id, so each must be unique.
 */
const problem = (CheckItemID: string, ProblemDescription: string, ProblemType = 1) => ({
  ProblemID: ProblemDescription,
  CheckItemID,
  ProblemDescription,
  ProblemType,
})

// A new database for each test keeps the column renamed in the last test from affecting others. It
// must be in `shell` before `openDatabase` runs.
beforeEach(async () => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('checkItems', '')
  await DBUtils.saveRecords('t_check_item', 'CheckItemID', items)
  await DBUtils.saveRecords('t_problem', 'ProblemID', [
    problem('土建/钢筋工程/间距', '偏差超过10%'),
    problem('土建/钢筋工程/间距', '偏差超过100mm'),
    problem('安全/临边/间距', '立杆间距过大'),
    problem('安装/水电', '水管间距过大'),
    problem('土建/钢筋工程/间距', '专项间距', 11),
  ])
})

it('the tree shows check items below their trade in the order of creation, whatever the order of the rows', () => {
  // Trades follow their oldest item: 土建 at 09:10, 安装 at 09:13, 安全 at 09:15.
  const [building, ...others] = createCheckItemTree([...items].reverse())
  expect([building!.title, ...others.map(({ title }) => title)]).toEqual(['土建', '安装', '安全'])
  expect(building!.children.map(({ title, obj }) => [title, obj.ParentCheckItemFullName])).toEqual([
    ['钢筋工程', '土建'],
    ['砌体', '土建'],
  ])
})

// Only items without lower items are listed. "间距" leaves out the problem of 水电, which lies
// directly below its trade, and the one of type 11. "%" and "_" are wildcards in SQL but must
// match literally here, and "MM" ignores case.
it.each([
  ['土建', ['土建>钢筋工程>间距', '土建>钢筋工程>PVC垫块', '土建>砌体'], []],
  ['间距', ['土建>钢筋工程>间距', '安全>临边>间距'], ['立杆间距过大 2']],
  ['%', [], ['偏差超过10% 1']],
  ['_', [], []],
  ['MM', [], ['偏差超过100mm 1']],
])(
  'a search for "%s" finds check items by their path, and common problems of lower items',
  async (text, paths, problems) => {
    const found = await findCheckItems(await readCheckItemTrees(), text)
    expect(found.items.map(({ text: path }) => path)).toEqual(paths)
    expect(
      found.problems.map(({ ProblemDescription, CheckItemType }) => `${ProblemDescription} ${CheckItemType}`),
    ).toEqual(problems)
  },
)

it("a search finds check items even if the common problems can't be read", async () => {
  // Without this column the query for problems fails, while the check items stay readable.
  await DBUtils.sql.execute('ALTER TABLE t_problem RENAME COLUMN ProblemDescription TO Text')
  const { items: found, problems } = await findCheckItems(await readCheckItemTrees(), '临边')
  expect([found.length, problems.length]).toEqual([1, 0])
})
