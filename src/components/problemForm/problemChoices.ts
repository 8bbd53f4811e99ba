import { watch } from 'vue'
import { shell } from '@shell'
import { choose } from '@/components/choose'
import { findPlanOnPhone } from '@/components/planMarks/plans'
import { choosePeopleForFields, choosePersonForFields, chooseResponsibleUnit } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { askToConfirmLoss } from '@/native/confirming'
import { type FoundProblem, type CheckItemWithParent, readCommonProblems } from '@/services/checkItems'
import type { PlanMark, Position } from '@/services/checkProblems'
import { currentProject } from '@/services/projects'
import { type DescriptionWithLevel, typedProblemDescriptions } from './latestChoices'
import type { ProblemValues } from './problemValues'

/** Options in which the problem forms differ. */
export interface ProblemChooserOptions {
  /** Part of the event names by which the chooser pages return their results. */
  eventSign: 'f_c' | 's_p'
  /** Returns a text that identifies the plan of the marks. When it changes, the marks are removed. */
  planKeyOf: (values: ProblemValues) => string
  /** The user has to choose a responsible unit before the rectifier. */
  needsUnit: boolean
  /** Replaces the level of problems that aren't among the common problems. */
  unlistedLevel?: string
}

/** Marks belong to one plan of one floor. They stay when the user chooses another room on that plan. */
const planKeyOf = ({ BuildingID, FloorID, ProjectPicUrl }: ProblemValues) => [BuildingID, FloorID, ProjectPicUrl].join()

export const dailyProblemChooserOptions: ProblemChooserOptions = { eventSign: 'f_c', planKeyOf, needsUnit: true }

const eventsOf =
  ({ eventSign }: ProblemChooserOptions) =>
  (name: string) =>
    `_${eventSign}_s_${name}_`

/** The `ProblemID` of a problem that isn't among the common problems. */
const UNLISTED = 'other'

function placeValues(place: Position) {
  const {
    BuildingID,
    BuildingName,
    BuildingUnitID = '',
    UnitName = '',
    FloorID = '',
    FloorName = '',
    RoomID = '',
    RoomName = '',
  } = place
  return {
    BuildingID,
    BuildingName,
    BuildingUnitID,
    BuildingUnitName: UnitName,
    FloorID,
    FloorName,
    RoomID,
    RoomName,
    ProjectPicUrl: place.HouseTypePic || place.FloorImg || '',
  }
}

function usePlace(values: ProblemValues, manners: ProblemChooserOptions) {
  const eventOf = eventsOf(manners)

  async function choosePlace() {
    const place = await choose<Position>('selectPosition', { ProID: values.ProID }, eventOf('b_i_c_k'))
    if (!place) return
    const before = manners.planKeyOf(values)
    Object.assign(values, placeValues(place))
    if (manners.planKeyOf(values) !== before) values.IsMark = []
    await mark()
  }

  async function mark() {
    if (!values.FloorID) return shell.toast('请先选择部位')
    if (!values.ProjectPicUrl) return shell.toast('无平面图信息')
    NativeUtil.session('markList', values.IsMark.length ? JSON.stringify(values.IsMark) : null)
    const marks = await choose<PlanMark[]>('markerPage', { planUrl: values.ProjectPicUrl }, eventOf('m_i_c_k'))
    if (marks) values.IsMark = marks
  }

  // Finds out whether the plan can be shown: marks are required only then.
  watch(() => values.ProjectPicUrl, findPlanOnPhone, { immediate: true })
  return { choosePlace, mark }
}

/** The choosers for the check item and the description. */
function useSubject(values: ProblemValues, levels: () => readonly string[], manners: ProblemChooserOptions) {
  const eventOf = eventsOf(manners)
  /** The last description chosen on the page of common problems. Any other is remembered as the user's own. */
  let picked = ''

  function describe({ ProblemDescription, ProblemLevel, ProblemID }: DescriptionWithLevel & { ProblemID?: string }) {
    values.ProblemDescription = ProblemDescription
    const wanted = (ProblemID === UNLISTED && manners.unlistedLevel) || ProblemLevel
    values.ProblemLevel = levels().find((level) => level === wanted) ?? null
  }

  const isOwnText = () => values.ProblemDescription !== picked
  /** Whether the user has typed the description. He can choose those that the list for the check item offers again. */
  async function isTyped() {
    const { CheckItemID, ProblemDescription: text } = values
    if (!text.trim()) return false
    const offered = [...typedProblemDescriptions(CheckItemID), ...(await readCommonProblems(CheckItemID))]
    return !offered.some(({ ProblemDescription }) => ProblemDescription === text)
  }

  /** Asks the user before `text` replaces a description that he has typed. */
  const mayReplaceWith = async (text: string, hasTyped: boolean) =>
    !hasTyped || values.ProblemDescription === text || askToConfirmLoss('提示', '已填写的问题描述将被替换，是否继续？')

  async function chooseItem() {
    const item = await choose<CheckItemWithParent | FoundProblem>('checkItemPage', {}, eventOf('c_i_c_K'))
    if (!item) return
    const { CheckItemID, CheckItemName, CheckItemType: CheckProblemType } = item
    const hasTyped = await isTyped()
    Object.assign(values, { CheckItemID, CheckItemName, CheckProblemType, ProblemID: '' })
    if ('ProblemID' in item) {
      if (!(await mayReplaceWith(item.ProblemDescription, hasTyped))) return
      values.ProblemID = item.ProblemID
      return describe(item)
    }
    // Clears the description and level of a common problem: they belonged to the earlier check item.
    if (!hasTyped) describe({ ProblemDescription: '', ProblemLevel: null })
    await chooseDescription()
  }

  async function chooseDescription() {
    if (!values.CheckItemID) return shell.toast('请先选择检查项')
    const description = await choose<DescriptionWithLevel>(
      'problemPage',
      { CheckItemID: values.CheckItemID },
      eventOf('p_i_c_k'),
    )
    if (!description || !(await mayReplaceWith(description.ProblemDescription, await isTyped()))) return
    if (description.ProblemDescription !== values.ProblemDescription) values.ProblemID = ''
    picked = description.ProblemDescription
    describe(description)
  }

  return { chooseItem, chooseDescription, isOwnText }
}

/**
 * The search condition for the people picker when a draft belongs to another project. Without a condition, the picker
 * offers the people of the current project.
 */
export const projectPeopleCondition = ({ ProID, OrgID }: Pick<ProblemValues, 'ProID' | 'OrgID'>) =>
  ProID === currentProject()?.ProID ? {} : { searchStr: [{ OrgID }, { ProID }] as const }

/** The choosers for the responsible unit, the rectifier, the retester, and the people who get a copy. */
function usePeople(values: ProblemValues, manners: ProblemChooserOptions) {
  const eventOf = eventsOf(manners)

  async function chooseRectifier() {
    const { ContractorsID } = values
    if (!ContractorsID && manners.needsUnit) return shell.toast('请先选择责任单位')
    await choosePersonForFields(values, 'Rectification', {
      title: '选择整改人',
      event: eventOf('r_p_c_k'),
      ...(ContractorsID ? { searchStr: [null, { ContractorsID }] as const } : projectPeopleCondition(values)),
    })
  }

  return {
    chooseRectifier,
    chooseUnit: () => chooseResponsibleUnit(values, { ProID: values.ProID }, eventOf('c_c_k'), chooseRectifier),
    chooseRetester: () =>
      choosePersonForFields(values, 'Retest', {
        title: '选择复验人',
        event: eventOf('r_p_c_k_2'),
        ...projectPeopleCondition(values),
      }),
    chooseCopied: () =>
      choosePeopleForFields(values, 'Cc', {
        title: '选择抄送人',
        event: eventOf('c_p_c_k'),
        ...projectPeopleCondition(values),
      }),
  }
}

/**
 * The choosers of a problem form. Some choices open the next chooser at once: after the place, the user marks the plan.
 */
export const useProblemChoosers = (
  values: ProblemValues,
  levels: () => readonly string[],
  manners: ProblemChooserOptions = dailyProblemChooserOptions,
) => ({ ...usePlace(values, manners), ...useSubject(values, levels, manners), ...usePeople(values, manners) })
