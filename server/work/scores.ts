/*
 * Calculates the scores that people earn by their work on projects. Nothing is stored here: a
 * table of rules says which actions count, and each rule has a function that finds its actions in
 * the store and brings them into one common shape. Calculating the scores runs these functions,
 * keeps the actions in the projects of one group and turns them into score records. The same rules
 * also yield the explanations that users get for their role.
 */
import { PROBLEM_STEP, type ProblemStepKind } from '../../src/services/checkProblems/actions'
import { projects, type Role, sampleId } from '../company/records'
import type { Store } from '../store/store'
import { parseTime } from '../times'
import { checkProblems, problemTrackings } from './checkProblems'
import { isDeclarationSubmitted, pilingDeclarations } from './piles'
import { materialAcceptances } from './materialAcceptances'
import { findMeasurementsWithPoints } from './measuredQuantity'
import { processAcceptances } from './processAcceptances'

/** An action of a user that may bring him a score. */
export interface ScorableAction {
  /**
   * ID of the record behind the action. It must be unique within a rule, because together with the
   * rule's item it forms the ID of the score record.
   */
  key: string
  /**
   * This and the next two fields may be empty or of any type: calculateScores drops actions
   * without account or time, and those of foreign projects.
   */
  account: unknown
  project: unknown
  time: unknown
}

interface Rule {
  /**
   * Rules with the same business are shown as one type.
   */
  business: string
  /** Description of the scored action, which users read. */
  item: string
  /** Points for the action; negative if they are deducted. */
  score: number
  /**
   * Decides to whom listScoreRules shows the rule. calculateScores doesn't look at it.
   */
  roles: Role[]
  deeds: (store: Store) => ScorableAction[]
}

export interface ScoreRecord {
  /**
   * Made from the action's key and the rule's item, so it stays the same each time the scores are
   * calculated.
   */
  AccountScoreRecordID: string
  AccountID: string
  BusinessTypeID: string
  BusinessTypeName: string
  CreateTime: string
  /** 1: the score is added. 2: it is deducted. */
  Flag: 1 | 2
  /**
   * Never negative; Flag tells the direction. A rule with -1 gives Flag 2 and Score 1.
   */
  Score: number
}

/** Status of void problems, acceptances and deliveries, whose registration brings no score. */
const VOID = 255

const checkers: Role[] = ['groupManager', 'regionManager', 'siteEngineer', 'supervisor']
const builders: Role[] = ['contractor', 'subcontractor']

/**
 * `counts` decides by lateness whether a step scores; without it, each step of the kind does.
 */
export function createProblemStepActionFinder(type: ProblemStepKind, counts: (late: boolean) => boolean = () => true) {
  return (store: Store): ScorableAction[] =>
    store
      .table(problemTrackings)
      .where({ ProblemTrackingType: type })
      .flatMap((step) => {
        // The step itself doesn't supply the project, so a step whose problem isn't found brings
        // nothing.
        const problem = store.table(checkProblems).get(step.CheckProblemID)
        // Without a readable deadline nothing is late, as no time exceeds Infinity. A step without
        // a readable time counts as 0 and so isn't late either.
        const late = (parseTime(step.CreateTime) ?? 0) > (parseTime(problem?.RectificationDate) ?? Infinity)
        return problem && counts(late)
          ? [{ key: step.ProblemTrackingID, account: step.CreaterID, project: problem.ProID, time: step.CreateTime }]
          : []
      })
}

/**
 * The arguments name the fields of the model that tell who acted and when, so one finder serves
 * both declaring and completing. While the chosen time is empty, calculateScores leaves the action
 * out.
 */
export const createAcceptanceActionFinder =
  (account: 'CreaterID' | 'AcceptanceAccountStr', time: 'DeclareTime' | 'EndTime') => (store: Store) =>
    store
      .table(processAcceptances)
      .all()
      .filter(({ ProcessAcceptanceModel: { Status } }) => Status !== VOID)
      .map(({ ProcessAcceptanceID, ProID, ProcessAcceptanceModel: model }): ScorableAction => ({
        key: ProcessAcceptanceID,
        account: model[account],
        project: ProID,
        time: model[time],
      }))

export const findProblemRegistrationActions = (store: Store): ScorableAction[] =>
  store
    .table(checkProblems)
    .all()
    .filter(({ Status }) => Status !== VOID)
    .map(({ CheckProblemID, CreaterID, ProID, CreateTime }) => ({
      key: CheckProblemID,
      account: CreaterID,
      project: ProID,
      time: CreateTime,
    }))

/**
 * The two rules for replies use opposite conditions, so a reply brings either 3 points or a
 * deduction of 1, never both. Changing an item also changes the IDs of its score records, and
 * changing a business the ID of its type.
 */
const rules: Rule[] = [
  { business: '日常检查', item: '登记一条检查问题', score: 2, roles: checkers, deeds: findProblemRegistrationActions },
  {
    business: '问题整改',
    item: '按期回复整改',
    score: 3,
    roles: builders,
    deeds: createProblemStepActionFinder(PROBLEM_STEP.REPLY, (late) => !late),
  },
  {
    business: '问题整改',
    item: '逾期回复整改',
    score: -1,
    roles: builders,
    deeds: createProblemStepActionFinder(PROBLEM_STEP.REPLY, (late) => late),
  },
  {
    business: '问题销项',
    item: '复验并同意销项',
    score: 1,
    roles: checkers,
    deeds: createProblemStepActionFinder(PROBLEM_STEP.AGREE),
  },
  {
    business: '工序报验',
    item: '申请一次工序验收',
    score: 2,
    roles: builders,
    deeds: createAcceptanceActionFinder('CreaterID', 'DeclareTime'),
  },
  {
    business: '工序验收',
    item: '完成一次工序验收',
    score: 2,
    roles: checkers,
    deeds: createAcceptanceActionFinder('AcceptanceAccountStr', 'EndTime'),
  },
  {
    business: '实测实量',
    item: '完成一条实测记录',
    score: 2,
    roles: [...checkers, ...builders],
    deeds: (store) =>
      findMeasurementsWithPoints(store).map(({ MeasureID, ProID, MeasureModel: { CreaterID, CreateTime } }) => ({
        key: MeasureID,
        account: CreaterID,
        project: ProID,
        time: CreateTime,
      })),
  },
  {
    business: '材料验收',
    item: '申请一批材料进场',
    score: 1,
    roles: ['contractor'],
    // Deliveries call their project ProjectID, unlike the other records here.
    deeds: (store) =>
      store
        .table(materialAcceptances)
        .all()
        .filter(({ Status }) => Status !== VOID)
        .map(({ MaterialAcceptanceID, CreaterID, ProjectID, CreateTime }) => ({
          key: MaterialAcceptanceID,
          account: CreaterID,
          project: ProjectID,
          time: CreateTime,
        })),
  },
  {
    business: '桩基申报',
    item: '申报一次打桩记录',
    score: 1,
    roles: ['contractor'],
    // Declarations score only once they are submitted, with the time of application as the time of
    // the action.
    deeds: (store) =>
      store
        .table(pilingDeclarations)
        .all()
        .filter(isDeclarationSubmitted)
        .map(({ PilingApplyID, CreaterID, ProID, ApplyTime }) => ({
          key: PilingApplyID,
          account: CreaterID,
          project: ProID,
          time: ApplyTime,
        })),
  },
]

const typeOf = ({ business: BusinessTypeName }: Rule) => ({
  BusinessTypeID: sampleId(`business ${BusinessTypeName}`),
  BusinessTypeName,
})

/**
 * Keyed by the name, since typeOf makes a new object each time and a set of those would merge
 * nothing. The order of first appearance is kept.
 */
const distinctTypes = (some: Rule[]) => [...new Map(some.map((rule) => [rule.business, typeOf(rule)])).values()]

export const scoredBusinessTypes = distinctTypes(rules)

/** The kinds of work that bring a score to people in this role, with their rules. */
export function listScoreRules(role: Role) {
  const own = rules.filter(({ roles }) => roles.includes(role))
  return distinctTypes(own).map((type) => {
    const items = own.filter(({ business }) => business === type.BusinessTypeName)
    // Deductions appear in the text but don't lower the total: rules with 3 and -1 give a
    // TotalScore of 3, and their texts end in "+3" and "-1".
    return {
      ...type,
      TotalScore: items.reduce((sum, { score }) => sum + Math.max(0, score), 0),
      ScoringItem: items.map(({ item, score }) => `${item} ${score > 0 ? '+' : ''}${score}`).join('；'),
    }
  })
}

/** All scores in the projects of a group, calculated from the records of the projects. */
export function calculateScores({ whole: store }: Store, TopOrgID: string): ScoreRecord[] {
  // Holds unknown values so that an action's project, whatever its type, can be looked up without
  // a cast.
  const places = new Set<unknown>(
    store
      .table(projects)
      .where({ TopOrgID })
      .map(({ ProID }) => ProID),
  )
  // The result is ordered by rule, not by time. One record may score under several rules, such as
  // an acceptance that was both declared and completed; the item keeps their IDs apart.
  return rules.flatMap((rule) =>
    rule
      .deeds(store)
      .filter(({ account, project, time }) => account && time && places.has(project))
      .map(({ key, account, time }) => ({
        ...typeOf(rule),
        AccountScoreRecordID: `${key} ${rule.item}`,
        AccountID: String(account),
        CreateTime: String(time),
        Flag: rule.score > 0 ? (1 as const) : (2 as const),
        Score: Math.abs(rule.score),
      })),
  )
}
