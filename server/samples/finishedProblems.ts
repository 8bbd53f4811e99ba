import { STEP, type StepKind } from '../../src/services/checkProblems/actions'
import { contractors, sampleId } from '../company/records'
import { checkItems, commonProblems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { slashTime } from '../times'
import { checkProblems, problemTrackings } from '../work/checkProblems'
import { type Chance, DAY, endOfDay, fillPast, fillSites, laterThan, type Person, placeOf, type Site } from './parts/sites'

function addProblem(store: Store, site: Site, time: number, chance: Chance, builders = site.builders) {
  const { ProID, ProName, OrgID } = site.project
  const creater = chance.pick([...site.engineers, ...site.inspectors])
  const rectifier = chance.pick(builders)
  const retester = chance.pick(site.supervisors)
  const common = chance.pick(store.table(commonProblems).all())
  const { CheckItemID, ProblemID, ProblemDescription, ProblemLevel, CheckItemName } = common
  const rectified = laterThan(time, 4 * DAY, chance)
  const CheckProblemID = sampleId(`problem ${ProID} ${site.rooms.length} ${chance.next()}`)
  store.table(checkProblems).put({
    CheckProblemID, ProID, ProName, OrgID, ProblemType: 1, IsDirect: true, Status: 200, ...placeOf(site, chance),
    CheckItemID, CheckItemName, CheckProblemType: store.table(checkItems).get(CheckItemID)?.CheckItemType ?? 1,
    ProblemID, ProblemDescription, ProblemLevel, ProjectPicTagJson: '[]',
    CreaterID: creater.ID, CreaterName: creater.UserName, CompanyLevelOrgName: creater.OrgName,
    CreateTime: slashTime(time),
    ContractorsID: store.table(contractors).where({ ProID, OrgID: rectifier.OrgID })[0]?.ContractorsID,
    ContractorsName: rectifier.OrgName, RectificationID: rectifier.ID, RectificationName: rectifier.UserName,
    RectificationOrgID: rectifier.OrgID, RectificationDate: endOfDay(time + (2 + chance.below(3)) * DAY),
    RetestID: retester.ID, RetestName: retester.UserName, RetestOrgID: retester.OrgID, images: [],
  })
  const step = (kind: StepKind, { ID, UserName, OrgName }: Person, at: number, Content: string) =>
    store.table(problemTrackings).put({
      ProblemTrackingID: sampleId(`${CheckProblemID} step ${kind}`), CheckProblemID, ProblemTrackingType: kind, Content,
      CreaterID: ID, CreaterName: UserName, CompanyLevelOrgName: OrgName, AccountHeadImg: '', CreateTime: slashTime(at),
      images: [],
    })
  step(STEP.REGISTER, creater, time, ProblemDescription)
  step(STEP.REPLY, rectifier, rectified, '已整改，请复查')
  step(STEP.AGREE, retester, laterThan(rectified, DAY, chance), '现场复查合格')
}

/** Problems that are done, most of them of the last weeks. */
export function fill(store: Store): void {
  fillSites(store, (...work) => addProblem(store, ...work))
  fillPast(store, (site, time, chance) => addProblem(store, site, time, chance, [...site.builders, ...site.trades]))
}
