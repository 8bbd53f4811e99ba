import { createCollectionFormRows } from '../../src/services/informationCollection/fill'
import { ANSWER_COLUMN_TYPE, type FillColumn, type FillRow } from '../../src/services/informationCollection/records'
import { accounts, memberships, organisations, sampleId, NO_ID } from '../company/records'
import { sampleDocumentAddress } from '../drawings/documents'
import type { Store } from '../store/store'
import { DAY, HOUR, timeWithDashes } from '../times'
import {
  collectionTasks,
  findCollectionTemplateColumns,
  collectionTaskRespondents,
  collectionUnitAnswers,
  requireAssignedCollectionTask,
  type PersonInOrganisation,
  publishCollectionTask,
  recallUnitAnswers,
  submitUnitAnswers,
  collectionTemplateColumns,
  collectionTemplates,
} from '../work/informationCollection'

const { SINGLE, SEVERAL, DATE, PERCENT, INTEGER, DECIMAL, FILE, TEXT } = ANSWER_COLUMN_TYPE

type Question = [name: string, type: number, options?: string, isOptional?: 'optional']

const questions: Record<string, Question[]> = {
  复工情况调查: [
    ['复工状态', SINGLE, '已复工,部分复工,未复工'],
    ['已到场工种', SEVERAL, '木工,钢筋工,混凝土工,架子工,水电工'],
    ['复工日期', DATE],
    ['工人返岗率', PERCENT],
    ['在场工人数', INTEGER],
    ['口罩库存（箱）', DECIMAL, '', 'optional'],
    ['复工审批表', FILE],
    ['困难与需求', TEXT, '', 'optional'],
  ],
  安全自查: [
    ['自查结论', SINGLE, '合格,整改中'],
    ['隐患数量', INTEGER, '', 'optional'],
    ['自查日期', DATE],
    ['自查报告', FILE, '', 'optional'],
  ],
}

const tips: Record<number, string> = {
  [PERCENT]: '0 到 100',
  [INTEGER]: '请输入整数',
  [DECIMAL]: '请输入数量',
  [TEXT]: '请输入',
}

const values: Record<number, (column: FillColumn, place: number) => string | number> = {
  [SINGLE]: ({ OptionSettings }) => OptionSettings!.split(',')[0]!,
  [SEVERAL]: ({ OptionSettings }) => OptionSettings!.split(',').slice(0, 2).join(),
  [DATE]: () => timeWithDashes(Date.now() - 3 * DAY).slice(0, 10),
  [PERCENT]: (_, place) => 60 + ((place * 7) % 40),
  [INTEGER]: (_, place) => 12 + place * 5,
  [DECIMAL]: (_, place) => `${place + 2}.5`,
  [FILE]: (_, place) =>
    [
      sampleDocumentAddress('临时用电检查要点', 'jpg'),
      sampleDocumentAddress('高处作业安全规定', 'pdf'),
      sampleDocumentAddress('质量奖惩细则', 'docx'),
    ][place % 3]!,
  [TEXT]: () => '暂无',
}

function addTemplate(store: Store, IGTName: string, columns: readonly Question[]): string {
  const { IGTID } = store.table(collectionTemplates).put({ IGTID: sampleId(`template ${IGTName}`), IGTName })
  columns.forEach(([ColumnName, ColumnProperties, OptionSettings = '', isOptional], index) =>
    store.table(collectionTemplateColumns).put({
      IGTDSID: sampleId(`column ${IGTName} ${ColumnName}`),
      IGTID,
      ColumnName,
      ColumnProperties,
      OptionSettings,
      IsMustFill: !isOptional,
      FillTips: tips[ColumnProperties] ?? '',
      CreaterID: NO_ID,
      CreateTime: timeWithDashes(Date.UTC(2026, 0, 5) + index * HOUR),
    }),
  )
  return IGTID
}

type State = 'waiting' | 'filled' | 'recalled'

interface Story {
  name: string
  template: string
  level: number
  publisher: string
  /** The deadline, in days from now. */
  end: number
  people: Record<string, State>
}

const stories: Story[] = [
  {
    name: '节后复工情况填报',
    template: '复工情况调查',
    level: 3,
    publisher: '13800000001',
    end: 6,
    people: { 13800000001: 'waiting', 13800000002: 'filled', 13800000003: 'waiting', 13800000005: 'waiting' },
  },
  {
    name: '各楼栋安全自查',
    template: '安全自查',
    level: 4,
    publisher: '13800000001',
    end: 9,
    people: { 13800000001: 'recalled', 13800000003: 'filled', 13800000004: 'filled' },
  },
  {
    name: '区域安全形势摸底',
    template: '安全自查',
    level: 1,
    publisher: '13800000006',
    end: 12,
    people: { 13800000001: 'filled', 13800000005: 'waiting', 13800000006: 'filled' },
  },
  {
    name: '雨季施工安全自查',
    template: '安全自查',
    level: 2,
    publisher: '13800000001',
    end: -4,
    people: { 13800000001: 'waiting', 13800000002: 'filled', 13800000003: 'filled', 13800000004: 'waiting' },
  },
]

function personOf(store: Store, Mobile: string): PersonInOrganisation & { AccountID: string; OrgID: string } {
  const [account] = store.table(accounts).where({ Mobile })
  const [place] = store.table(memberships).where({ AccountID: account?.ID })
  if (!account || !place) throw new Error(`The sample company has nobody with the number ${Mobile}`)
  return {
    account,
    AccountID: account.ID,
    OrgID: place.OrgID,
    organisation: store.table(organisations).get(place.OrgID)!,
  }
}

/** Fills in the answers. Every third unit is marked as impossible to fill in. */
const answered = (rows: FillRow[]) =>
  rows.map(({ InfoGetFillModel, InfoGetFillDetailsList }, place): FillRow => {
    if (place % 3 === 2)
      return {
        InfoGetFillModel: { ...InfoGetFillModel, IsFill: 0, Explanation: '停工中，暂无数据' },
        InfoGetFillDetailsList,
      }
    const answers = InfoGetFillDetailsList.map((column) => ({
      ...column,
      ColumnValue: values[column.ColumnProperties]!(column, place),
    }))
    return { InfoGetFillModel, InfoGetFillDetailsList: answers }
  })

function tell(store: Store, { name, template, level, publisher, end, people }: Story) {
  const time = Date.now() - 8 * DAY
  const { AccountID: account, organisation } = personOf(store, publisher)
  const askers = Object.entries(people).map(([mobile, state]) => ({ ...personOf(store, mobile), state }))
  const { InfoGetTaskID, InfoGetTemplateID } = publishCollectionTask(
    store,
    { account, organisation },
    {
      InfoGetTaskID: sampleId(`collection ${name}`),
      InfoGetTaskName: name,
      InfoGetTemplateID: sampleId(`template ${template}`),
      FillEimension: level,
      EndTime: timeWithDashes(Date.now() + end * DAY),
    },
    askers,
    time,
  )
  for (const person of askers.filter(({ state }) => state !== 'waiting')) {
    const { units } = requireAssignedCollectionTask(store, person, InfoGetTaskID).filler
    submitUnitAnswers(
      store,
      person,
      answered(
        createCollectionFormRows(InfoGetTaskID, units, findCollectionTemplateColumns(store, InfoGetTemplateID), []),
      ),
      '',
      time + DAY,
    )
    if (person.state === 'recalled') recallUnitAnswers(store, person, InfoGetTaskID)
  }
}

export function fill(store: Store): void {
  for (const [name, columns] of Object.entries(questions)) addTemplate(store, name, columns)
  for (const story of stories) tell(store, story)
}

const MANY = '台账汇总'

/**
 * Adds a task for 2,000 accounts. Half of them have submitted 32 answers each. The first sample account has to answer
 * for 300 units.
 */
export function fillMany(store: Store): void {
  const types = [INTEGER, TEXT, DECIMAL, SINGLE]
  const columns = Array.from({ length: 32 }, (_, index): Question => [
    `第${index + 1}项`,
    types[index % 4]!,
    '是,否',
    'optional',
  ])
  const IGTID = addTemplate(store, MANY, columns)
  const person = personOf(store, '13800000001')
  const task = publishCollectionTask(
    store,
    { account: person.AccountID, organisation: person.organisation },
    {
      InfoGetTaskID: sampleId(`collection ${MANY}`),
      InfoGetTaskName: MANY,
      InfoGetTemplateID: IGTID,
      FillEimension: 1,
      EndTime: timeWithDashes(Date.now() + 30 * DAY),
    },
    [person],
  )
  const { InfoGetTaskID, InfoGetOrgID } = store.table(collectionTasks).get(task.InfoGetTaskID)!
  const { filler } = requireAssignedCollectionTask(store, person, InfoGetTaskID)
  const [unit] = filler.units
  const units = Array.from({ length: 300 }, (_, index) => ({
    ...unit!,
    ProjectID: sampleId(`many ${index}`),
    ProjectName: `第${index + 1}项目`,
  }))
  store.table(collectionTaskRespondents).update(filler.FillerID, { units })
  const asked = findCollectionTemplateColumns(store, IGTID)
  for (let number = 1; number < 2000; number++) {
    const AccountID = sampleId(`many accounts ${number}`)
    const isSubmitted = number <= 1000
    store.table(collectionTaskRespondents).put({
      ...filler,
      FillerID: `${InfoGetTaskID} ${AccountID}`,
      AccountID,
      UserName: `填报人${number}`,
      SubmitResult: isSubmitted ? 1 : 0,
      units: [unit!],
    })
    if (isSubmitted)
      store.table(collectionUnitAnswers).put({
        InfoGetFillID: sampleId(`many fills ${number}`),
        InfoGetTaskID,
        InfoGetOrgID,
        CreaterID: AccountID,
        OrgID: filler.OrgID,
        ObjIndex: 0,
        unit: unit!,
        IsFill: 1,
        IsDeleted: 0,
        Explanation: '',
        answers: Object.fromEntries(asked.map(({ IGTDSID }, index) => [IGTDSID, number * 7 + index])),
      })
  }
}
