import {
  DESIGN_PROBLEM_STATUS,
  DESIGN_PROBLEM_STEP,
  type DesignStep,
} from '../../../src/services/designInspection/actions'
import type { DesignBatch } from '../../../src/services/designInspection/records'
import { sampleId, NO_ID } from '../../company/records'
import { designItemTexts, designPositionNames } from '../../dictionaries/designTexts'
import { type PhotoSubject, sitePhotoAddress } from '../../drawings/photos'
import type { Store } from '../../store/store'
import { DAY, HOUR, timeWithSlashes } from '../../times'
import {
  departmentAccounts,
  designBatches,
  designCheckItems,
  designPositions,
  type DesignProblem,
  designProblems,
  designProblemTrackings,
} from '../../work/designInspections'
import { type Chance, type Person, type Site } from './sites'

const { OPEN, RECTIFIED, CLOSED, UNASSIGNED, VOID } = DESIGN_PROBLEM_STATUS
const { CREATE, RELEASE, REPLY, AGREE } = DESIGN_PROBLEM_STEP

const TEMPLATE = sampleId('design inspection template')
const begin = new Date(2024, 8, 2, 9).getTime()

interface Choice {
  ids: string
  names: string
  text: string
  solution: string
  place: string
}

/** Returns a function that adds check items to a template. Lists show them in the order of the calls. */
function itemAdder(store: Store, DesignInspectionTemplateID: string) {
  let count = 0
  return (CheckItemName: string, ParentID = NO_ID, Description = '') => {
    const id = sampleId(`design item ${DesignInspectionTemplateID} ${ParentID} ${CheckItemName}`)
    store.table(designCheckItems).put({
      DesignInspectionCheckItemID: id,
      DesignInspectionTemplateID,
      ParentID,
      CheckItemName,
      Description,
      CreateTime: timeWithSlashes(begin + count++ * 60_000),
      IsDeleted: false,
      IsClosed: false,
    })
    return id
  }
}

/** Adds the check items of the template. Returns the problems that can be found, by top item. */
export function addDesignItems(store: Store): Map<string, Choice[]> {
  const add = itemAdder(store, TEMPLATE)
  return new Map(
    Object.entries(designItemTexts).map(([top, parts]) => {
      const topId = add(top)
      return [
        top,
        Object.entries(parts).flatMap(([part, items]) => {
          const partId = add(part, topId)
          return Object.entries(items).flatMap(([item, findings]) => {
            const id = add(item, partId, `核对图纸与现场：${findings.map(({ text }) => text).join('；')}`)
            return findings.map((finding) => ({
              ...finding,
              ids: [topId, partId, id].join(),
              names: [top, part, item].join(),
            }))
          })
        }),
      ]
    }),
  )
}

/** Adds a template of 3,000 check items, and returns its id. */
export function addManyDesignItems(store: Store): string {
  const template = sampleId('large design inspection template')
  const add = itemAdder(store, template)
  for (let group = 1; group <= 10; group++) {
    const top = add(`第${group}类`)
    for (let part = 1; part <= 13; part++) {
      const parent = add(`分项 ${group}-${part}`, top)
      for (let item = 1; item <= 22; item++) add(`检查项 ${group}-${part}-${item}`, parent, '按图纸核对')
    }
  }
  return template
}

interface BatchPlan {
  /** The batch's id is derived from this name. */
  name: string
  title: string
  /** Days since the planned date of the inspection. */
  age: number
  CheckType: number
  principal: Person
  copied?: Person[]
  /** The departments that take part, by their ids. */
  departments: Record<string, [name: string, people: Person[]]>
  isClosed?: boolean
  template?: string
}

export function addDesignBatch(store: Store, { project }: Site, plan: BatchPlan): DesignBatch {
  const DesignInspectionBatchID = sampleId(plan.name)
  const time = Date.now() - plan.age * DAY
  const { principal, copied = [] } = plan
  const batch = store.table(designBatches).put({
    DesignInspectionBatchID,
    DesignInspectionTemplateID: plan.template ?? TEMPLATE,
    InspectionBatchName: plan.title,
    RegionOrgID: project.RegionOrgID,
    RegionOrgName: project.AreaOrgName,
    ParentProjectID: project.ProID,
    ParentProName: project.ProName,
    ParentProjectOrgID: project.OrgID,
    PrincipalID: principal.ID,
    PrincipalName: principal.UserName,
    PrincipalOrgID: principal.OrgID,
    CheckType: plan.CheckType,
    CcAccountStr: copied.map(({ ID }) => ID).join(),
    CcAccountNameStr: copied.map(({ UserName }) => UserName).join(),
    PlanDate: `${timeWithSlashes(time).slice(0, 10)} 00:00:00`,
    CreateTime: timeWithSlashes(time - DAY),
    IsDeleted: false,
    IsClosed: plan.isClosed ?? false,
  })
  designPositionNames.forEach((PositionName, index) =>
    store.table(designPositions).put({
      PositionID: sampleId(`${DesignInspectionBatchID} position ${index}`),
      DesignInspectionBatchID,
      PositionName,
      CreateTime: timeWithSlashes(time - DAY + index * 60_000),
      IsDeleted: false,
      IsClosed: false,
    }),
  )
  for (const [BusinessID, [BusinessName, people]] of Object.entries(plan.departments)) {
    for (const { ID, UserName, OrgID } of people) {
      store.table(departmentAccounts).put({
        DepartmentAccountID: sampleId(`${DesignInspectionBatchID} ${BusinessID} ${ID}`),
        DesignInspectionBatchID,
        AccountID: ID,
        AccountName: UserName,
        OrgID,
        BusinessID,
        BusinessName,
        HeadImg: '',
        IsDeleted: false,
      })
    }
  }
  return batch
}

export interface DesignStory {
  status: number
  creator: Person
  releaser: Person
  principal: Person
  copied?: Person
  choice: Choice
  /** Days from the registration to the deadline. Without it, the problem has no deadline. */
  days?: number
  /** The problem was rectified after its deadline. */
  isLate?: boolean
}

const dayOf = (time: number) => `${timeWithSlashes(time).slice(0, 10)} 00:00:00`

const photos: PhotoSubject[] = ['crack', 'leak', 'rebar', 'opening']

type StoryStep = [kind: DesignStep, by: Person, text: string, time: number]

/** The steps of a problem since its registration. The reply comes two days before the deadline, or two days late. */
function stepsOf(story: DesignStory, retester: Person, time: number): StoryStep[] {
  const { status, creator, releaser, principal, choice, days = 7, isLate } = story
  const replied = time + Math.max(1, days + (isLate ? 2 : -2)) * DAY
  const steps: StoryStep[] = [[CREATE, creator, choice.text, time]]
  if (status === VOID) return [...steps, [DESIGN_PROBLEM_STEP.VOID, releaser, '重复登记', time + 3 * HOUR]]
  if (status !== UNASSIGNED) steps.push([RELEASE, releaser, '审核发布', time + 4 * HOUR])
  if (status === RECTIFIED || status === CLOSED)
    steps.push([REPLY, principal, '已按意见修改图纸并完成整改，请复验', replied])
  if (status === CLOSED) steps.push([AGREE, retester, '现场与图纸一致', replied + 5 * HOUR])
  return steps
}

/** Adds a problem that was registered at `time`, with all its later steps. */
export function addDesignStory(
  store: Store,
  batch: DesignBatch,
  story: DesignStory,
  number: number,
  time: number,
): DesignProblem {
  const { status: Status, creator, principal, copied, choice, days } = story
  const id = sampleId(`${batch.DesignInspectionBatchID} problem ${number}`)
  const retester = {
    ID: batch.PrincipalID,
    UserName: batch.PrincipalName,
    OrgID: batch.PrincipalOrgID,
    OrgName: batch.RegionOrgName,
  }
  const photo = sitePhotoAddress(photos[number % photos.length]!, number % 40)
  const steps = stepsOf(story, retester, time)
  const level = number % 3
  const problem = store.table(designProblems).put({
    DesignInspectionCheckProblemID: id,
    DesignInspectionBatchID: batch.DesignInspectionBatchID,
    DesignInspectionTemplateID: batch.DesignInspectionTemplateID,
    ParentProjectID: batch.ParentProjectID,
    ParentProName: batch.ParentProName,
    ParentProjectOrgID: batch.ParentProjectOrgID,
    Position: choice.place,
    PositionID: sampleId(`${batch.DesignInspectionBatchID} position ${designPositionNames.indexOf(choice.place)}`),
    DesignInspectionCheckItemID: choice.ids,
    DesignInspectionCheckItemName: choice.names,
    RectificationType: days ? 1 : 2,
    RectificationDate: days ? dayOf(time + days * DAY) : null,
    ProblemDescription: choice.text,
    Solution: choice.solution,
    IsDesignChange: number % 2,
    DrawingTime: number % 2 ? dayOf(time + 3 * DAY) : null,
    ProblemLevelID: String(level + 1),
    ProblemLevelName: `${'ABC'[level]} 类`,
    PrincipalID: principal.ID,
    PrincipalName: principal.UserName,
    PrincipalOrgID: principal.OrgID,
    RetestID: retester.ID,
    RetestName: retester.UserName,
    RetestOrgID: retester.OrgID,
    CcAccountStr: copied?.ID ?? null,
    CcAccountNameStr: copied?.UserName ?? null,
    ImgUrl: photo,
    Status,
    CreateTime: timeWithSlashes(time),
    CreaterID: creator.ID,
    CreaterName: creator.UserName,
    people: [...new Set([...steps.map(([, by]) => by.ID), principal.ID, retester.ID, ...(copied ? [copied.ID] : [])])],
  })
  steps.forEach(([kind, by, Content, at], index) => {
    const DesignInspectionProblemTrackingID = sampleId(`${id} step ${index}`)
    const FileUrl = kind === CREATE ? photo : kind === REPLY ? sitePhotoAddress('mended', number % 40) : null
    store.table(designProblemTrackings).put({
      DesignInspectionProblemTrackingID,
      DesignInspectionCheckProblemID: id,
      ProblemTrackingType: kind,
      Content,
      CreaterID: by.ID,
      CreaterName: by.UserName,
      OrgName: by.OrgName,
      CreateTime: timeWithSlashes(Math.min(at, Date.now() - HOUR)),
      images: FileUrl
        ? [
            {
              FileUrl,
              FileName: FileUrl.split('/').at(-1),
              FileType: '.jpg',
              DesignInspectionProblemTrackingID,
              DesignInspectionCheckProblemImgID: sampleId(`${id} image ${index}`),
            },
          ]
        : [],
    })
  })
  return problem
}

/** A random status for a problem of an earlier inspection. The higher `age`, in days, the fewer problems are open. */
export function chanceStatus(chance: Chance, age: number): number {
  const luck = chance.next()
  if (luck < 0.06) return VOID
  if (luck < 0.06 + 20 / (age + 40)) return [OPEN, RECTIFIED, UNASSIGNED][chance.below(3)]!
  return CLOSED
}
