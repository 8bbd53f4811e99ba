import { expect, it, test } from 'vitest'
import { NO_ID } from '@/utils/noId'
import {
  createCollectionFormRows,
  chosenColumnOptions,
  findIncompleteCollectionRow,
  collectionUnitHeading,
  optionsOfColumn,
  collectionRowsToSubmit,
  toggleColumnOption,
  numberFormatCreators,
  withAnswerFileAddresses,
} from './fill'
import { ANSWER_COLUMN_TYPE, type FillRow, type TemplateColumn, type Unit } from './records'

const unit = (name: string, more: Partial<Unit> = {}): Unit => ({
  RegionOrgID: 'east',
  RegionOrgName: '华东',
  ParentProjectID: NO_ID,
  ParentProjectName: '',
  ProjectID: name,
  ProjectName: name,
  BuildingGroupID: NO_ID,
  BuildingGroupName: '',
  ContractRangeID: NO_ID,
  ContractRangeName: '',
  ...more,
})
const column = (IGTDSID: string, ColumnProperties: number, IsMustFill = true): TemplateColumn => ({
  IGTDSID,
  ColumnProperties,
  IsMustFill,
  ColumnName: IGTDSID,
  OptionSettings: '',
  FillTips: '',
  CreateTime: '',
  CreaterID: '',
})
const columns = [column('text', ANSWER_COLUMN_TYPE.TEXT), column('file', ANSWER_COLUMN_TYPE.FILE, false)]
const build = (units: Unit[], saved: FillRow[] = []) => createCollectionFormRows('task', units, columns, saved)

function answered(name: string, text: string | null, model: object = {}): FillRow {
  const [row] = build([unit(name)])
  row!.InfoGetFillDetailsList[0]!.ColumnValue = text
  return { ...row!, InfoGetFillModel: { ...row!.InfoGetFillModel, ...model } }
}

test.each([
  [unit('一期'), '华东 -一期'],
  [
    unit('一期', { ParentProjectID: 'p', ParentProjectName: '新城', BuildingGroupID: 'b', BuildingGroupName: '3#楼' }),
    '华东 -新城 -一期 -3#楼',
  ],
  [
    unit('一期', {
      BuildingGroupID: 'b',
      BuildingGroupName: '3#楼',
      ContractRangeID: 'c',
      ContractRangeName: '一标段',
    }),
    '华东 -一期 -一标段',
  ],
  [unit('', { ProjectID: NO_ID }), '华东'],
])('the heading of a unit names its levels down to the lowest: case %#', (each, heading) =>
  expect(collectionUnitHeading(each)).toBe(heading),
)

it('saved answers and files return to their unit', () => {
  const saved = [
    answered('filled', 'yes', { InfoGetFillID: '1' }),
    answered('special', 'hidden', { IsFill: 0, Explanation: '停工' }),
    answered('foreign', 'no', { IsDeleted: 1, InfoGetFillID: '3', Explanation: 'old' }),
    answered('gone', 'lost'),
  ]
  saved[0]!.InfoGetFillDetailsList[1]!.ColumnValue = 'a/b.pdf'
  const rows = build(
    ['new', 'foreign', 'special', 'filled'].map((name) => unit(name)),
    saved,
  )
  expect(
    rows.map(({ InfoGetFillModel: { IsFill, IsDeleted, Explanation, InfoGetFillID } }) => [
      IsFill,
      IsDeleted,
      Explanation,
      InfoGetFillID,
    ]),
  ).toEqual([
    [1, 0, '', undefined],
    [1, 1, '', '3'],
    [0, 0, '停工', undefined],
    [1, 0, '', '1'],
  ])
  expect(rows.map(({ InfoGetFillDetailsList: [text, file] }) => [text!.ColumnValue, file!.photoList])).toEqual([
    [null, []],
    [null, []],
    [null, []],
    ['yes', [{ FileUrl: 'a/b.pdf' }]],
  ])
})

it('a draft keeps an attached file, and loses it when it is removed', () => {
  const row = answered('a', 'x')
  const file = row.InfoGetFillDetailsList[1]!
  file.photoList = [{ FileUrl: 'new.pdf', FileName: '审批表.pdf' }]
  const reopen = () => build([unit('a')], withAnswerFileAddresses([row]))[0]!.InfoGetFillDetailsList[1]!.photoList
  expect(reopen()).toEqual([{ FileUrl: 'new.pdf', FileName: '审批表.pdf' }])
  file.photoList = []
  expect(reopen()).toEqual([])
})

it("the first incomplete row gives the message, and new rows for which the user isn't responsible aren't sent", () => {
  const rows = [
    answered('a', 'x'),
    answered('mine no more', null, { IsDeleted: 1 }),
    answered('b', null, { IsDeleted: 1, InfoGetFillID: '2' }),
    answered('c', 'x', { IsFill: 0 }),
    answered('d', null),
  ]
  expect(findIncompleteCollectionRow(rows)).toMatchObject({ row: rows[3], text: '请填写情况说明' })
  rows[3]!.InfoGetFillModel.Explanation = ' '
  expect(findIncompleteCollectionRow(rows)).toMatchObject({ row: rows[4], text: '必填项请填写完整' })
  rows[4]!.InfoGetFillDetailsList[0]!.ColumnValue = 'x'
  expect(findIncompleteCollectionRow(rows)).toBeUndefined()
  expect(
    collectionRowsToSubmit(rows).map(({ InfoGetFillModel: { ProjectID, ObjIndex } }) => [ProjectID, ObjIndex]),
  ).toEqual([
    ['a', 0],
    ['b', 1],
    ['c', 2],
    ['d', 3],
  ])
})

it('answers and explanations that a later choice has hidden stay in the form, but are not sent', () => {
  const rows = [0, 1].map((IsFill) => answered('a', 'x', { IsFill, Explanation: '停工' }))
  rows[0]!.InfoGetFillDetailsList[1]!.photoList = [{ FileUrl: 'a.pdf' }]
  const entered = structuredClone(rows)
  expect(collectionRowsToSubmit(rows)).toMatchObject([
    {
      InfoGetFillModel: { Explanation: '停工' },
      InfoGetFillDetailsList: [{ ColumnValue: null }, { ColumnValue: '', photoList: [] }],
    },
    { InfoGetFillModel: { Explanation: '' }, InfoGetFillDetailsList: [{ ColumnValue: 'x' }, {}] },
  ])
  expect(rows).toEqual(entered)
})

it('a user who is not responsible for any unit can submit this, although all units are new', () => {
  const rows = ['a', 'b'].map((name) => answered(name, null, { IsDeleted: 1 }))
  expect(findIncompleteCollectionRow(rows)).toBeUndefined()
  expect(collectionRowsToSubmit(rows)).toHaveLength(2)
})

test.each([
  [0, undefined],
  ['0', undefined],
  ['', '必填项请填写完整'],
])('the answer %j to a required question: %s', (ColumnValue, text) => {
  const row = answered('a', null)
  row.InfoGetFillDetailsList[0]!.ColumnValue = ColumnValue
  expect(findIncompleteCollectionRow([row])?.text).toBe(text)
})

test.each([
  [ANSWER_COLUMN_TYPE.PERCENT, '150', '100', 100],
  [ANSWER_COLUMN_TYPE.PERCENT, '-3', '0', 0],
  [ANSWER_COLUMN_TYPE.PERCENT, '', '', null],
  [ANSWER_COLUMN_TYPE.PERCENT, '07', '7', 7],
  [ANSWER_COLUMN_TYPE.PERCENT, '5.', '5.', 5],
  [ANSWER_COLUMN_TYPE.PERCENT, '0.0', '0.0', 0],
  [ANSWER_COLUMN_TYPE.PERCENT, '12.5', '12.5', 12.5],
  [ANSWER_COLUMN_TYPE.INTEGER, '12.7', '12', 12],
  [ANSWER_COLUMN_TYPE.INTEGER, '', '', null],
  [ANSWER_COLUMN_TYPE.INTEGER, '0', '0', 0],
  [ANSWER_COLUMN_TYPE.INTEGER, '510101199001011234', '510101199001011234', '510101199001011234'],
  [ANSWER_COLUMN_TYPE.DECIMAL, '0', '0', '0'],
])('a number field of type %d shows the typed text "%s" as "%s"', (type, typed, shown, value) => {
  const { show, read } = numberFormatCreators[type]()
  expect([show(typed), read(show(typed))]).toEqual([shown, value])
})

it('a chosen text that is no longer an option stays chosen while options are added and removed', () => {
  const asked = {
    ...build([unit('a')])[0]!.InfoGetFillDetailsList[0]!,
    OptionSettings: '木工,瓦工',
    ColumnValue: '电工,木工,焊工',
  }
  const [carpenter, mason] = optionsOfColumn(asked)
  const chosen = chosenColumnOptions(asked)
  expect(toggleColumnOption(toggleColumnOption(chosen, mason!), carpenter!).map(({ name }) => name)).toEqual([
    '电工',
    '焊工',
    '瓦工',
  ])
})
