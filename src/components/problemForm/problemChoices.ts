import { watch } from 'vue'
import { shell } from '@shell'
import { choose } from '@/components/choose'
import { findPlan } from '@/components/planMarks/plans'
import { choosePeopleOf, choosePersonOf, chooseUnitOf } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import type { FoundProblem, PlacedCheckItem } from '@/services/checkItems'
import type { PlanMark, Position } from '@/services/checkProblems'
import { currentProject } from '@/services/projects'
import type { Description } from './latestChoices'
import type { ProblemValues } from './problemValues'

/** What differs from form to form in how things are chosen. */
export interface ChoiceManners {
  /** Part of the names by which the choosers answer. */
  sign: 'f_c' | 's_p'
  /** What a mark is meant for: it stays on the plan as long as this does. */
  markedOn: (values: ProblemValues) => string
  /** Only people of the responsible unit can rectify. */
  needsUnit: boolean
  /** The level of a problem that no list names. */
  unlisted?: string
}

/** A mark is meant for one plan of one floor. */
const markedOn = ({ BuildingID, FloorID, ProjectPicUrl }: ProblemValues) => [BuildingID, FloorID, ProjectPicUrl].join()

export const dailyManners: ChoiceManners = { sign: 'f_c', markedOn, needsUnit: true }

const eventsOf =
  ({ sign }: ChoiceManners) =>
  (name: string) =>
    `_${sign}_s_${name}_`

/** Stands for whatever no list names. */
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

function usePlace(values: ProblemValues, manners: ChoiceManners) {
  const eventOf = eventsOf(manners)

  async function choosePlace() {
    const place = await choose<Position>('selectPosition', { ProID: values.ProID }, eventOf('b_i_c_k'))
    if (!place) return
    const before = manners.markedOn(values)
    Object.assign(values, placeValues(place))
    if (manners.markedOn(values) !== before) values.IsMark = []
    await mark()
  }

  async function mark() {
    if (!values.FloorID) return shell.toast('请先选择部位')
    if (!values.ProjectPicUrl) return shell.toast('无平面图信息')
    NativeUtil.session('markList', values.IsMark.length ? JSON.stringify(values.IsMark) : null)
    const marks = await choose<PlanMark[]>('markerPage', { planUrl: values.ProjectPicUrl }, eventOf('m_i_c_k'))
    if (marks) values.IsMark = marks
  }

  // Where it can't be shown, nobody asks for a mark.
  watch(() => values.ProjectPicUrl, findPlan, { immediate: true })
  return { choosePlace, mark }
}

/** What is wrong: a check item, and one of its common problems or the user's own words. */
function useSubject(values: ProblemValues, levels: () => readonly string[], manners: ChoiceManners) {
  const eventOf = eventsOf(manners)
  /** The last one from the list of common problems. */
  let picked = ''

  function describe({ ProblemDescription, ProblemLevel, ProblemID }: Description & { ProblemID?: string }) {
    values.ProblemDescription = ProblemDescription
    const wanted = (ProblemID === UNLISTED && manners.unlisted) || ProblemLevel
    values.ProblemLevel = levels().find((level) => level === wanted) ?? null
  }

  const isOwnText = () => values.ProblemDescription !== picked

  async function chooseItem() {
    const item = await choose<PlacedCheckItem | FoundProblem>('checkItemPage', {}, eventOf('c_i_c_K'))
    if (!item) return
    const { CheckItemID, CheckItemName, CheckItemType: CheckProblemType } = item
    const ProblemID = 'ProblemID' in item ? item.ProblemID : ''
    Object.assign(values, { CheckItemID, CheckItemName, CheckProblemType, ProblemID })
    if ('ProblemID' in item) return describe(item)
    // Whatever stood there was said of another item.
    describe({ ProblemDescription: '', ProblemLevel: null })
    await chooseDescription()
  }

  async function chooseDescription() {
    if (!values.CheckItemID) return shell.toast('请先选择检查项')
    const description = await choose<Description>(
      'problemPage',
      { CheckItemID: values.CheckItemID },
      eventOf('p_i_c_k'),
    )
    if (!description) return
    if (description.ProblemDescription !== values.ProblemDescription) values.ProblemID = ''
    picked = description.ProblemDescription
    describe(description)
  }

  return { chooseItem, chooseDescription, isOwnText }
}

/** Without a condition the picker offers everybody of the current project; a draft may belong to another one. */
export const peopleOfProject = ({ ProID, OrgID }: Pick<ProblemValues, 'ProID' | 'OrgID'>) =>
  ProID === currentProject()?.ProID ? {} : { searchStr: [{ OrgID }, { ProID }] as const }

/** Who has to do something about it. */
function usePeople(values: ProblemValues, manners: ChoiceManners) {
  const eventOf = eventsOf(manners)

  async function chooseRectifier() {
    const { ContractorsID } = values
    if (!ContractorsID && manners.needsUnit) return shell.toast('请先选择责任单位')
    await choosePersonOf(values, 'Rectification', {
      title: '选择整改人',
      event: eventOf('r_p_c_k'),
      ...(ContractorsID ? { searchStr: [null, { ContractorsID }] as const } : peopleOfProject(values)),
    })
  }

  return {
    chooseRectifier,
    chooseUnit: () => chooseUnitOf(values, { ProID: values.ProID }, eventOf('c_c_k'), chooseRectifier),
    chooseRetester: () =>
      choosePersonOf(values, 'Retest', {
        title: '选择复验人',
        event: eventOf('r_p_c_k_2'),
        ...peopleOfProject(values),
      }),
    chooseCopied: () =>
      choosePeopleOf(values, 'Cc', { title: '选择抄送人', event: eventOf('c_p_c_k'), ...peopleOfProject(values) }),
  }
}

/** The choosers of the form, all from what stands on the phone. A choice leads on to what it leaves open. */
export const useProblemChoices = (
  values: ProblemValues,
  levels: () => readonly string[],
  manners: ChoiceManners = dailyManners,
) => ({ ...usePlace(values, manners), ...useSubject(values, levels, manners), ...usePeople(values, manners) })
