import type { MeasureItem } from '../../src/services/measuredQuantity/records'
import { ONE_VALUE_PER_POINT } from '../../src/services/measuredQuantity/rules'
import { sampleId, NO_ID } from '../company/records'
import {
  acceptancePoints,
  checkItems,
  commonProblems,
  designParameters,
  inspectionTemplateClasses,
  inspectionItems,
  measureChildItems,
  measureItems,
  parameterExtensions,
  settingParameters,
  processItems,
  professions,
} from '../dictionaries/records'
import {
  inspectionTemplateTexts,
  pointValueLimits,
  measureItemTexts,
  processItemTexts,
  qualityItemTexts,
  safetyItemTexts,
} from '../dictionaries/texts'
import type { Store } from '../store/store'
import { timeWithDashes } from '../times'

const begin = new Date(2024, 2, 1, 9).getTime()

/** Returns a time that is a minute later at each call: lists show rows in the order of their creation. */
function clock() {
  let time = begin
  return () => timeWithDashes((time += 60_000))
}

const professionOf = (ProfessionName: string) => ({
  ProfessionID: sampleId(`profession ${ProfessionName}`),
  ProfessionName,
})

export function fill(store: Store): void {
  const now = clock()
  for (const name of Object.keys({ ...qualityItemTexts, ...safetyItemTexts, ...processItemTexts })) {
    store.table(professions).put({ ...professionOf(name), CreateTime: now() })
  }
  fillCheckItems(store, qualityItemTexts, 1, now)
  fillCheckItems(store, safetyItemTexts, 2, now)
  fillProcesses(store, now)
  fillMeasures(store, now)
  fillInspections(store, now)
  fillParameters(store)
}

function fillCheckItems(store: Store, texts: typeof qualityItemTexts, CheckItemType: 1 | 2, now: () => string): void {
  const add = (trade: string, CheckItemName: string, ParentCheckItemID: string) =>
    store.table(checkItems).put({
      ...professionOf(trade),
      CheckItemID: sampleId(`check item ${trade} ${ParentCheckItemID} ${CheckItemName}`),
      CheckItemName,
      CheckItemType,
      ParentCheckItemID,
      CreateTime: now(),
    })
  for (const [trade, items] of Object.entries(texts)) {
    for (const [name, parts] of Object.entries(items)) {
      const parent = add(trade, name, NO_ID).CheckItemID
      for (const [part, problems] of Object.entries(parts)) {
        const { CheckItemID, CheckItemName } = add(trade, part, parent)
        problems.forEach((ProblemDescription, index) =>
          store.table(commonProblems).put({
            ProblemID: sampleId(`problem ${CheckItemID} ${ProblemDescription}`),
            CheckItemID,
            CheckItemName,
            ProblemDescription,
            ProblemType: 1,
            ProblemLevel: index ? '一般' : '重要',
          }),
        )
      }
    }
  }
}

function fillProcesses(store: Store, now: () => string): void {
  const add = (trade: string, name: string, parent: string, type: 0 | 1 | 2) =>
    store.table(processItems).put({
      ...professionOf(trade),
      ProcessAcceptanceItemID: sampleId(`process ${trade} ${name}`),
      ProcessAcceptanceItemName: name,
      ParentProcessAcceptanceItemID: parent,
      ProcessAcceptanceType: type,
      AcceptanceSubject: /防水|钢筋/.test(name) ? 1 : 0,
      IsSubjectProgress: name === '混凝土浇筑',
      CreateTime: now(),
    }).ProcessAcceptanceItemID
  for (const [trade, groups] of Object.entries(processItemTexts)) {
    for (const [group, items] of Object.entries(groups)) {
      const parent = add(trade, group, NO_ID, 0)
      for (const [item, [type, points]] of Object.entries(items)) {
        const ProcessAcceptanceItemID = add(trade, item, parent, type)
        for (const [AcceptancePointName, AcceptanceCriteria] of Object.entries(points)) {
          store.table(acceptancePoints).put({
            AcceptancePointID: sampleId(`point ${ProcessAcceptanceItemID} ${AcceptancePointName}`),
            AcceptancePointName,
            AcceptanceCriteria,
            ProcessAcceptanceItemID,
            CreateTime: now(),
          })
        }
      }
    }
  }
}

function fillMeasures(store: Store, now: () => string): void {
  for (const [name, [MeasureMode, lines]] of Object.entries(measureItemTexts)) {
    const add = (MeasureItemName: string, ParentID: string, more: Partial<MeasureItem> = {}) =>
      store.table(measureItems).put({
        MeasureItemID: sampleId(`measure ${name} ${MeasureItemName}`),
        MeasureItemName,
        ParentID,
        MeasureMode,
        Guidelines: '',
        Level: ParentID === NO_ID ? 1 : 2,
        CreateTime: now(),
        ...more,
      })
    const parent = add(name, NO_ID)
    for (const [line, guideline] of Object.entries(lines)) {
      const atPoints = pointValueLimits[name]?.[line]
      const item = add(line, parent.MeasureItemID, {
        Guidelines: `合格标准：${guideline}`,
        MeasurementMethod: atPoints?.one ? ONE_VALUE_PER_POINT : 1,
      })
      for (const [part, [LowerLimit, UpperLimit]] of Object.entries(atPoints?.parts ?? {})) {
        store.table(measureChildItems).put({
          MeasureChildItemID: sampleId(`${item.MeasureItemID} ${part}`),
          MeasureChildItemName: part,
          MeasureItemID: item.MeasureItemID,
          MeasureItemName: line,
          LowerLimit,
          UpperLimit,
          ComparisonMethod: 1,
          CreateTime: now(),
        })
      }
    }
  }
}

function fillInspections(store: Store, now: () => string): void {
  Object.entries(inspectionTemplateTexts).forEach(([name, tops], index) => {
    const child = store.table(inspectionTemplateClasses).put({
      InspectionTemplateChildID: sampleId(`inspection class ${name}`),
      InspectionTemplateID: sampleId('inspection template'),
      InspectionTemplateChildName: name,
      Number: index + 1,
      ScoringType: 1,
      Weights: [50, 30, 20][index] ?? 0,
      IsMustCheck: index === 0,
    })
    const add = (CheckItemName: string, Level: number, TopID: string | null, Score: number) => {
      const id = sampleId(`inspection item ${name} ${TopID} ${CheckItemName}`)
      return store.table(inspectionItems).put({
        InspectionCheckItemID: id,
        InspectionTemplateChildID: child.InspectionTemplateChildID,
        ParentID: TopID ?? NO_ID,
        TopID: TopID ?? id,
        Level,
        CheckItemName,
        Score,
        Weights: TopID ? 0 : Math.round(100 / Object.keys(tops).length),
        DeductionType: TopID ? 2 : 0,
        DeductionOptionJson: JSON.stringify(
          TopID
            ? [
                { key: '轻微', value: 1 },
                { key: '严重', value: Score },
              ]
            : [],
        ),
        CreateTime: now(),
      })
    }
    for (const [top, parts] of Object.entries(tops)) {
      const { InspectionCheckItemID } = add(top, 1, null, parts.length * 5)
      for (const part of parts) add(part, 2, InspectionCheckItemID, 5)
    }
  })
}

/** The attachment categories of change notices. The application requests them by this `ParameterID`. */
const extensions: [ParameterID: string, ItemName: string, names: string[]][] = [
  ['1004d7ea-d727-4155-9c13-59fd5348f3fb', '工程联系单', ['现场照片', '变更图纸', '其他附件']],
]

const explanations: Record<string, string> = {
  材料全景: '能看清整批材料和堆放位置',
  标识牌: '型号、规格和生产日期清晰可见',
  合格证: '每个批次一张，须盖章',
  变更图纸: '设计单位盖章的正式图纸',
}

function fillParameters(store: Store): void {
  const levels = JSON.stringify([{ level: '一般' }, { level: '重要' }])
  for (const [Code, Value] of Object.entries({ A: levels, B: '7', C: '1' })) {
    store.table(settingParameters).put({ ParameterID: sampleId(`parameter ${Code}`), Code, Value })
  }
  const designLevels = JSON.stringify(
    ['A 类', 'B 类', 'C 类'].map((value, index) => ({ key: String(index + 1), value })),
  )
  store.table(designParameters).put({ ParameterID: sampleId('design parameter G'), Code: 'G', Value: designLevels })
  for (const [ParameterID, ItemName, names] of extensions) {
    names.forEach((ParameterExtName, index) =>
      store.table(parameterExtensions).put({
        ParameterExtID: sampleId(`extension ${ItemName} ${ParameterExtName}`),
        ParameterID,
        ParameterExtName,
        ItemName,
        ParameterExtValue: explanations[ParameterExtName] ?? '',
        Number: index + 1,
        IsMust: index === 0,
      }),
    )
  }
}
