import { MEASURED_SCORING_TYPE } from '../../../src/services/specialInspection/scores'
import { sampleId, NO_ID } from '../../company/records'
import { inspectionTemplateClasses, inspectionItems, inspectionTemplates } from '../../dictionaries/records'
import { inspectionTemplateTexts, scoredInspectionTemplateClasses } from '../../dictionaries/texts'
import type { Store } from '../../store/store'
import { timeWithDashes } from '../../times'

/** The ids of the two inspection templates are derived from these names. */
export const UNSCORED = 'inspection template'
export const SCORED = 'scored inspection template'

const begin = new Date(2025, 5, 2, 9).getTime()

export function addTemplate(
  store: Store,
  name: string,
  TemplateName: string,
  ScoringType: number,
  IsOpenScore: boolean,
) {
  return store.table(inspectionTemplates).put({
    InspectionTemplateID: sampleId(name),
    TemplateName,
    ScoringType,
    IsOpenScore,
    IsDeleted: false,
    CreateTime: timeWithDashes(begin),
  }).InspectionTemplateID
}

interface ClassPlan {
  template: string
  name: string
  number: number
  type: number
  weight: number
  mustCheck?: boolean
}

interface ItemPlan {
  score: number
  weight?: number
  standard?: 'typed' | 'chosen' | 'none'
  parent?: string
  top?: string
  level?: number
}

/** Adds a class, and returns a function that adds check items to it. Lists show them in the order of the calls. */
export function addClass(store: Store, { template, name, number, type, weight, mustCheck = false }: ClassPlan) {
  const InspectionTemplateChildID = sampleId(`${template} class ${name}`)
  store.table(inspectionTemplateClasses).put({
    InspectionTemplateChildID,
    InspectionTemplateID: sampleId(template),
    InspectionTemplateChildName: name,
    Number: number,
    ScoringType: type,
    Weights: weight,
    IsMustCheck: mustCheck,
  })
  let count = 0
  return (
    CheckItemName: string,
    { score, weight: Weights = 0, standard = 'none', parent, top, level = 1 }: ItemPlan,
  ) => {
    const id = sampleId(`${InspectionTemplateChildID} ${parent} ${CheckItemName}`)
    const options = [
      { key: '轻微', value: 1 },
      { key: '一般', value: Math.ceil(score / 2) },
      { key: '严重', value: score },
    ]
    store.table(inspectionItems).put({
      InspectionCheckItemID: id,
      InspectionTemplateChildID,
      ParentID: parent ?? NO_ID,
      TopID: top ?? id,
      Level: level,
      CheckItemName,
      Score: score,
      Weights,
      DeductionType: { typed: 1, chosen: 2, none: 0 }[standard],
      DeductionOptionJson: standard === 'chosen' ? JSON.stringify(options) : '',
      CreateTime: timeWithDashes(begin + ++count * 60_000),
    })
    return id
  }
}

function addScoredClasses(store: Store) {
  Object.entries(scoredInspectionTemplateClasses).forEach(([name, { type, weight, mustCheck, tops }], index) => {
    const add = addClass(store, { template: SCORED, name, number: index + 1, type, weight, mustCheck })
    for (const [topName, [topWeight, items]] of Object.entries(tops)) {
      const scoreOf = (item: (typeof items)[number]): number =>
        Array.isArray(item[1]) ? item[1].reduce((sum, each) => sum + each[1], 0) : item[1]
      const top = add(topName, { score: items.reduce((sum, item) => sum + scoreOf(item), 0), weight: topWeight })
      for (const item of items) {
        if (Array.isArray(item[1])) {
          const parent = add(item[0], { score: scoreOf(item), parent: top, top, level: 2 })
          for (const [part, score, standard] of item[1]) add(part, { score, standard, parent, top, level: 3 })
        } else add(item[0], { score: item[1], standard: item[2], parent: top, top, level: 2 })
      }
    }
  })
}

/** Adds the templates for special inspections: one without scores, and one with scores. */
export function addTemplates(store: Store): void {
  addTemplate(store, UNSCORED, '质量安全综合检查', 1, false)
  const add = addClass(store, {
    template: UNSCORED,
    name: '实测抽查',
    number: Object.keys(inspectionTemplateTexts).length + 1,
    type: MEASURED_SCORING_TYPE,
    weight: 0,
  })
  const top = add('混凝土结构', { score: 20, weight: 100 })
  for (const name of ['截面尺寸', '表面平整度']) add(name, { score: 10, parent: top, top, level: 2 })
  addTemplate(store, SCORED, '季度工程评估', 1, true)
  addScoredClasses(store)
}
