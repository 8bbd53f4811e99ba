import {
  CHECK_PROBLEM_TYPE,
  PROBLEM_STATUS,
  PROBLEM_STEP,
  type ProblemStepKind,
} from '../../../src/services/checkProblems/actions'
import type { RecordImage } from '../../../src/services/checkProblems/records'
import { accounts, contractors, sampleId } from '../../company/records'
import { checkItems } from '../../dictionaries/records'
import { type PhotoSubject, sitePhotoAddress } from '../../drawings/photos'
import type { Store } from '../../store/store'
import { DAY, HOUR, timeWithSlashes } from '../../times'
import { type CheckProblem, checkProblems, problemTrackings } from '../../work/checkProblems'
import { roomsWithWork } from './growth'
import { type Chance, endOfDay, type Person, placeOf, type Site } from './sites'

const { UNASSIGNED } = PROBLEM_STATUS

/** The `ProblemType` of problems that daily inspections find. */
export const DAILY = 1

/** Mobile numbers of sample accounts that take part in many records. */
export const [engineer, supervisor, builder] = ['13800000001', '13800000002', '13800000003'] as const

export interface Story {
  status: number
  /**
   * The trade is needed, too: check items of two trades may have the same name. Without it, `own` must contain the
   * item.
   */
  checkItem?: readonly [trade: string, name: string]
  /** Days until the deadline. */
  due: number
  text: string
  photo: PhotoSubject
  /** The mobile numbers of the people. Without them, people of the site are chosen. */
  creator?: string
  rectifier?: string
  retester?: string
  level?: string
  /** The steps after the registration. */
  steps?: [kind: ProblemStepKind, by: 'creator' | 'rectifier' | 'retester', text: string][]
}

/** The subject of a photo that fits the description of a problem. */
export const subjectOf = (text: string): PhotoSubject =>
  /渗|漏|水|潮/.test(text)
    ? 'leak'
    : /筋|混凝土|模板/.test(text)
      ? 'rebar'
      : /防护|洞口|栏杆|盖板|电|架|消防/.test(text)
        ? 'opening'
        : 'crack'

function checkItemOf(store: Store, { checkItem }: Story): Partial<CheckProblem> {
  if (!checkItem) return { CheckProblemType: CHECK_PROBLEM_TYPE.QUALITY }
  const [ProfessionName, CheckItemName] = checkItem
  const [item] = store.table(checkItems).where({ ProfessionName, CheckItemName })
  if (!item) throw new Error(`The dictionary has no check item ${checkItem.join(' ')}`)
  return { CheckItemID: item.CheckItemID, CheckItemName, CheckProblemType: item.CheckItemType }
}

export const photoRecords = (subject: PhotoSubject, ...numbers: number[]): RecordImage[] =>
  numbers.map((number, Number) => ({ FileUrl: sitePhotoAddress(subject, number), FileType: '.jpg', Number }))

export function personOf(store: Store, people: readonly Person[], chance: Chance, Mobile?: string): Person {
  const wanted = Mobile ? store.table(accounts).where({ Mobile })[0]?.ID : undefined
  return people.find(({ ID }) => ID === wanted) ?? chance.pick(people)
}

/**
 * Chooses the people of a problem. Unassigned problems are registered by a manager of the region, unless `creator` is
 * set.
 */
function peopleOf(store: Store, site: Site, story: Story, chance: Chance) {
  const managers = site.engineers.filter(({ OrgID }) => OrgID !== site.project.OrgID)
  const office = site.engineers.filter(({ OrgID }) => OrgID === site.project.OrgID)
  const rectifier = personOf(store, site.builders, chance, story.rectifier)
  const retester = personOf(store, [...site.supervisors, ...office], chance, story.retester ?? supervisor)
  const creator = story.creator
    ? personOf(store, [...site.inspectors, ...site.supervisors, ...office], chance, story.creator)
    : story.status === UNASSIGNED
      ? chance.pick(managers)
      : personOf(store, office, chance, engineer)
  const [firm] = store.table(contractors).where({ ProID: site.project.ProID, OrgID: rectifier.OrgID })
  return { creator, rectifier, retester, firm }
}

type People = ReturnType<typeof peopleOf>

const assigned = ({ rectifier, retester, firm }: People): Partial<CheckProblem> => ({
  ContractorsID: firm?.ContractorsID,
  ContractorsName: rectifier.OrgName,
  RectificationID: rectifier.ID,
  RectificationName: rectifier.UserName,
  RectificationOrgID: rectifier.OrgID,
  RetestID: retester.ID,
  RetestName: retester.UserName,
  RetestOrgID: retester.OrgID,
})

function addSteps(
  store: Store,
  { CheckProblemID }: CheckProblem,
  story: Story,
  people: People,
  time: number,
  photo: number,
) {
  const steps: NonNullable<Story['steps']> = [[PROBLEM_STEP.REGISTER, 'creator', story.text], ...(story.steps ?? [])]
  steps.forEach(([kind, by, Content], index) => {
    const { ID, UserName, OrgName } = people[by]
    const subject =
      kind === PROBLEM_STEP.REGISTER
        ? story.photo
        : [PROBLEM_STEP.REPLY, PROBLEM_STEP.AGREE].some((end) => end === kind)
          ? 'mended'
          : null
    store.table(problemTrackings).put({
      ProblemTrackingID: sampleId(`${CheckProblemID} ${index}`),
      CheckProblemID,
      ProblemTrackingType: kind,
      Content,
      CreaterID: ID,
      CreaterName: UserName,
      CompanyLevelOrgName: OrgName,
      AccountHeadImg: '',
      CreateTime: timeWithSlashes(time + index * 5 * HOUR),
      images: subject ? photoRecords(subject, photo) : [],
    })
  })
}

/**
 * Adds a problem with its steps, where its check item is being worked on. `own`: the fields that differ from a problem of
 * the daily inspection. It may also set another place.
 */
export function addStory(
  store: Store,
  site: Site,
  story: Story,
  number: number,
  time: number,
  chance: Chance,
  own: Partial<CheckProblem> = {},
): CheckProblem {
  const { ProID, ProName, OrgID } = site.project
  const people = peopleOf(store, site, story, chance)
  const work = story.checkItem?.[1] ?? own.CheckItemName ?? ''
  const place = own.BuildingID ? own : placeOf(chance.pick(roomsWithWork(site, work, time)))
  const problem = store.table(checkProblems).put({
    CheckProblemID: sampleId(`open problem ${ProID} ${number}`),
    ProID,
    ProName,
    OrgID,
    ProblemType: 1,
    Status: story.status,
    IsDirect: story.status !== UNASSIGNED,
    ...place,
    ...checkItemOf(store, story),
    ProblemDescription: story.text,
    ProblemLevel: story.level ?? '一般',
    ProjectPicUrl: site.rooms.find(({ RoomID }) => RoomID === place.RoomID)?.HouseTypePic,
    ProjectPicTagJson: JSON.stringify([{ left: 20 + chance.below(60), top: 20 + chance.below(60) }]),
    CreaterID: people.creator.ID,
    CreaterName: people.creator.UserName,
    CreateTime: timeWithSlashes(time),
    RectificationDate: endOfDay(Date.now() + story.due * DAY),
    ...(story.status !== UNASSIGNED && assigned(people)),
    images: photoRecords(story.photo, number * 2, number * 2 + 1),
    ...own,
  })
  addSteps(store, problem, story, people, time, number * 2)
  return problem
}
