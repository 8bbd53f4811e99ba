import { shell } from '@shell'
import { choose } from '@/components/choose'
import { choosePeople, choosePerson } from '@/components/choosePeople'
import { NativeUtil } from '@/native'
import type { Contractor, PlanMark, ProblemPlace } from '@/services/checkProblems'
import type { Description } from './latestChoices'
import type { ProblemValues } from './problemValues'

/** A floor or a room, as the phone's tables have it. */
interface PositionSelection extends ProblemPlace {
  UnitName?: string
  FloorImg?: string | null
  HouseTypePic?: string | null
}

interface CheckItemAnswer extends Partial<Description> {
  CheckItemID: string
  CheckItemName: string
  CheckItemType: number
  /** A common problem was found together with its check item. */
  ProblemID?: string
}

function placeValues(place: PositionSelection) {
  const { BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName, RoomID, RoomName } = place
  const texts = {
    BuildingID, BuildingName, BuildingUnitID, BuildingUnitName: UnitName, FloorID, FloorName, RoomID, RoomName,
    ProjectPicUrl: place.HouseTypePic || place.FloorImg,
  }
  return Object.fromEntries(Object.entries(texts).map(([field, text]) => [field, text ?? ''])) as
    Record<keyof typeof texts, string>
}

/** Where a problem is and what it is, chosen from what stands on the phone. A choice leads on to what it leaves open. */
function useSubject(values: ProblemValues, levels: () => readonly string[]) {
  let picked = ''

  async function choosePlace() {
    const place = await choose<PositionSelection>('selectPosition', { ProID: values.ProID })
    if (!place) return
    const plan = values.ProjectPicUrl
    Object.assign(values, placeValues(place))
    if (values.ProjectPicUrl !== plan) values.IsMark = []
    if (values.ProjectPicUrl) await mark()
  }

  async function mark() {
    if (!values.FloorID) return shell.toast('请先选择部位')
    if (!values.ProjectPicUrl) return shell.toast('无平面图信息')
    NativeUtil.session('markList', values.IsMark.length ? JSON.stringify(values.IsMark) : null)
    const marks = await choose<PlanMark[]>('markerPage', { planUrl: values.ProjectPicUrl })
    if (marks) values.IsMark = marks
  }

  function take({ ProblemDescription = '', ProblemLevel }: Partial<Description>) {
    values.ProblemDescription = ProblemDescription
    values.ProblemLevel = levels().find((level) => level === ProblemLevel) ?? null
  }

  async function chooseItem() {
    const item = await choose<CheckItemAnswer>('checkItemPage')
    if (!item) return
    const { CheckItemID, CheckItemName, CheckItemType, ProblemID = '' } = item
    Object.assign(values, { CheckItemID, CheckItemName, CheckProblemType: CheckItemType, ProblemID })
    take(ProblemID ? item : {})
    if (!ProblemID) await chooseDescription()
  }

  async function chooseDescription() {
    if (!values.CheckItemID) return shell.toast('请先选择检查项')
    const description = await choose<Description>('problemPage', { CheckItemID: values.CheckItemID })
    if (!description) return
    if (description.ProblemDescription !== values.ProblemDescription) values.ProblemID = ''
    take(description)
    picked = values.ProblemDescription
  }

  /** The description isn't one that was on offer. */
  const isOwnText = () => values.ProblemDescription !== picked

  return { choosePlace, mark, chooseItem, chooseDescription, isOwnText }
}

/** Who has to do something about it. People and units are those of the problem's project. */
function usePeople(values: ProblemValues) {
  async function chooseUnit() {
    const unit = await choose<Contractor>('companyPage', { ProID: values.ProID })
    if (!unit || unit.ContractorsID === values.ContractorsID) return
    const { ContractorsID, ContractorsName } = unit
    Object.assign(values, {
      ContractorsID, ContractorsName, RectificationID: '', RectificationName: '', RectificationOrgID: '',
    })
    await chooseRectifier()
  }

  async function chooseRectifier() {
    const { ProID, ContractorsID } = values
    if (!ContractorsID) return shell.toast('请先选择责任单位')
    const person = await choosePerson({ title: '选择整改人', searchStr: [null, { ProID, ContractorsID }] })
    if (!person) return
    values.RectificationID = person.id
    values.RectificationName = person.username
    values.RectificationOrgID = person.OrgID ?? ''
  }

  const everybody = () => [{ OrgID: values.OrgID }, { ProID: values.ProID }] as const

  async function chooseRetester() {
    const person = await choosePerson({ title: '选择复验人', searchStr: everybody() })
    if (!person) return
    values.RetestID = person.id
    values.RetestName = person.username
    values.RetestOrgID = person.OrgID ?? ''
  }

  async function chooseCopied() {
    const names = values.CcAccountNameStr.split(',')
    const chosen = values.CcAccountStr.split(',').filter(Boolean).map((id, index) => ({ id, username: names[index] ?? '' }))
    const people = await choosePeople({ title: '选择抄送人', searchStr: everybody(), chosen })
    if (!people) return
    values.CcAccountStr = people.map(({ id }) => id).join()
    values.CcAccountNameStr = people.map(({ username }) => username).join()
  }

  return { chooseUnit, chooseRectifier, chooseRetester, chooseCopied }
}

export const useProblemChoices = (values: ProblemValues, levels: () => readonly string[]) =>
  ({ ...useSubject(values, levels), ...usePeople(values) })
