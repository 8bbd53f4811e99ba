import { PROBLEM_STEP, type ProblemStepKind } from '../../src/services/checkProblems/actions'
import { contractors, sampleId } from '../company/records'
import { checkItems, commonProblems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { DAY, timeWithSlashes } from '../times'
import { checkProblems, problemTrackings } from '../work/checkProblems'
import { pickWork } from './parts/growth'
import { DAILY, photoRecords, subjectOf } from './parts/problems'
import { type Chance, endOfDay, fillPast, fillSites, laterThan, type Person, placeOf, type Site } from './parts/sites'

function addProblem(store: Store, site: Site, time: number, chance: Chance, builders = site.builders) {
  const { ProID, ProName, OrgID } = site.project
  const creater = chance.pick([...site.engineers, ...site.inspectors])
  const rectifier = chance.pick(builders)
  const retester = chance.pick(site.supervisors)
  const known = store.table(commonProblems).where({ ProblemType: DAILY })
  const job = pickWork(site, known, ({ CheckItemName }) => CheckItemName, time, chance)
  if (!job) return
  const { CheckItemID, ProblemID, ProblemDescription, ProblemLevel, CheckItemName } = job.work
  const rectified = laterThan(time, 4 * DAY, chance)
  const CheckProblemID = sampleId(`problem ${ProID} ${site.rooms.length} ${chance.next()}`)
  // Many problems share twelve photos, because each photo has to be drawn first.
  const photo = Math.floor(time / DAY) % 12
  store.table(checkProblems).put({
    CheckProblemID,
    ProID,
    ProName,
    OrgID,
    ProblemType: 1,
    IsDirect: true,
    Status: 200,
    ...placeOf(job.room),
    CheckItemID,
    CheckItemName,
    CheckProblemType: store.table(checkItems).get(CheckItemID)?.CheckItemType ?? 1,
    ProblemID,
    ProblemDescription,
    ProblemLevel,
    ProjectPicTagJson: '[]',
    CreaterID: creater.ID,
    CreaterName: creater.UserName,
    CompanyLevelOrgName: creater.OrgName,
    CreateTime: timeWithSlashes(time),
    ContractorsID: store.table(contractors).where({ ProID, OrgID: rectifier.OrgID })[0]?.ContractorsID,
    ContractorsName: rectifier.OrgName,
    RectificationID: rectifier.ID,
    RectificationName: rectifier.UserName,
    RectificationOrgID: rectifier.OrgID,
    RectificationDate: endOfDay(time + (2 + chance.below(3)) * DAY),
    RetestID: retester.ID,
    RetestName: retester.UserName,
    RetestOrgID: retester.OrgID,
    images: photoRecords(subjectOf(ProblemDescription), photo),
  })
  const step = (kind: ProblemStepKind, { ID, UserName, OrgName }: Person, at: number, Content: string) =>
    store.table(problemTrackings).put({
      ProblemTrackingID: sampleId(`${CheckProblemID} step ${kind}`),
      CheckProblemID,
      ProblemTrackingType: kind,
      Content,
      CreaterID: ID,
      CreaterName: UserName,
      CompanyLevelOrgName: OrgName,
      AccountHeadImg: '',
      CreateTime: timeWithSlashes(at),
      images: photoRecords(kind === PROBLEM_STEP.REGISTER ? subjectOf(ProblemDescription) : 'mended', photo),
    })
  step(PROBLEM_STEP.REGISTER, creater, time, ProblemDescription)
  step(PROBLEM_STEP.REPLY, rectifier, rectified, '已整改，请复验')
  step(PROBLEM_STEP.AGREE, retester, laterThan(rectified, DAY, chance), '现场复验合格')
}

/** Leaves out problems that are newer than this: `openProblems.ts` adds open ones for these days. */
const NEWEST = 5 * DAY

/** Adds finished problems from the last ten weeks and the two years before. */
export function fill(store: Store): void {
  fillSites(store, (site, time, chance) => {
    if (time < Date.now() - NEWEST) addProblem(store, site, time, chance)
  })
  fillPast(store, (site, time, chance) => addProblem(store, site, time, chance, [...site.builders, ...site.trades]))
}
