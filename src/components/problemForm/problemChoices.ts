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

/** The names by which the choosers answer. */
const EVENTS = {
  place: '_f_c_s_b_i_c_k_', marks: '_f_c_s_m_i_c_k_', item: '_f_c_s_c_i_c_K_', description: '_f_c_s_p_i_c_k_',
}

function placeValues(place: Position) {
  const { BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID = '', FloorName = '', RoomID = '', RoomName = '' } = place
  return {
    BuildingID, BuildingName, BuildingUnitID, BuildingUnitName: UnitName, FloorID, FloorName, RoomID, RoomName,
    ProjectPicUrl: place.HouseTypePic || place.FloorImg || '',
  }
}

/** A mark is meant for one plan of one floor. */
const markedOn = ({ BuildingID, FloorID, ProjectPicUrl }: ProblemValues) => [BuildingID, FloorID, ProjectPicUrl].join()

function usePlace(values: ProblemValues) {
  async function choosePlace() {
    const place = await choose<Position>('selectPosition', { ProID: values.ProID }, EVENTS.place)
    if (!place) return
    const before = markedOn(values)
    Object.assign(values, placeValues(place))
    if (markedOn(values) !== before) values.IsMark = []
    await mark()
  }

  async function mark() {
    if (!values.FloorID) return shell.toast('请先选择部位')
    if (!values.ProjectPicUrl) return shell.toast('无平面图信息')
    NativeUtil.session('markList', values.IsMark.length ? JSON.stringify(values.IsMark) : null)
    const marks = await choose<PlanMark[]>('markerPage', { planUrl: values.ProjectPicUrl }, EVENTS.marks)
    if (marks) values.IsMark = marks
  }

  // Where it can't be shown, nobody asks for a mark.
  watch(() => values.ProjectPicUrl, findPlan, { immediate: true })
  return { choosePlace, mark }
}

/** What is wrong: a check item, and one of its common problems or the user's own words. */
function useSubject(values: ProblemValues, levels: () => readonly string[]) {
  /** The last one from the list of common problems. */
  let picked = ''

  function describe({ ProblemDescription, ProblemLevel }: Description) {
    values.ProblemDescription = ProblemDescription
    values.ProblemLevel = levels().find((level) => level === ProblemLevel) ?? null
  }

  const isOwnText = () => values.ProblemDescription !== picked

  async function chooseItem() {
    const item = await choose<PlacedCheckItem | FoundProblem>('checkItemPage', {}, EVENTS.item)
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
    const description = await choose<Description>('problemPage', { CheckItemID: values.CheckItemID }, EVENTS.description)
    if (description) takeDescription(description)
  }

  function takeDescription(description: Description) {
    if (description.ProblemDescription !== values.ProblemDescription) values.ProblemID = ''
    picked = description.ProblemDescription
    describe(description)
  }

  return { chooseItem, chooseDescription, takeDescription, isOwnText }
}

/** Who has to do something about it. */
function usePeople(values: ProblemValues) {
  /** Without a condition the picker offers everybody of the current project; a draft may belong to another one. */
  const ofProject = () => (values.ProID === currentProject()?.ProID
    ? {} : { searchStr: [{ OrgID: values.OrgID }, { ProID: values.ProID }] as const })

  async function chooseRectifier() {
    const { ContractorsID } = values
    if (!ContractorsID) return shell.toast('请先选择责任单位')
    await choosePersonOf(values, 'Rectification', {
      title: '选择整改人', event: '_f_c_s_r_p_c_k_', searchStr: [null, { ContractorsID }],
    })
  }

  return {
    chooseRectifier,
    chooseUnit: () => chooseUnitOf(values, { ProID: values.ProID }, '_f_c_s_c_c_k_', chooseRectifier),
    chooseRetester: () =>
      choosePersonOf(values, 'Retest', { title: '选择复验人', event: '_f_c_s_r_p_c_k_2_', ...ofProject() }),
    chooseCopied: () => choosePeopleOf(values, 'Cc', { title: '选择抄送人', event: '_f_c_s_c_p_c_k_', ...ofProject() }),
  }
}

/** The choosers of the form, all from what stands on the phone. A choice leads on to what it leaves open. */
export const useProblemChoices = (values: ProblemValues, levels: () => readonly string[]) =>
  ({ ...usePlace(values), ...useSubject(values, levels), ...usePeople(values) })
