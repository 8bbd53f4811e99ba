import { STEP, type StepKind } from '../../src/services/checkProblems/actions'
import { contractors, sampleId, zeroId } from '../company/records'
import { checkItems, commonProblems, measureItems, processItems } from '../dictionaries/records'
import type { Store } from '../store/store'
import { slashTime } from '../times'
import { checkProblems, problemTrackings } from '../work/checkProblems'
import { measurements } from '../work/measurements'
import { processAcceptances } from '../work/processAcceptances'
import { Chance, DAY, laterThan, type Person, type Site, sitesOf, workTimes } from './parts/sites'

type Make = (store: Store, site: Site, time: number, chance: Chance) => void

export const endOfDay = (time: number) => `${slashTime(time).slice(0, 10)} 23:59:59`

export function placeOf(site: Site, chance: Chance) {
  const room = chance.pick(site.rooms)
  const { BuildingID, BuildingName, BuildingUnitID, UnitName, FloorID, FloorName, RoomID, RoomName } = room
  const unit = BuildingUnitID === zeroId ? {} : { BuildingUnitID, BuildingUnitName: UnitName }
  return { BuildingID, BuildingName, ...unit, FloorID, FloorName, RoomID, RoomName }
}

const addProblem: Make = (store, site, time, chance) => {
  const { ProID, ProName, OrgID } = site.project
  const creater = chance.pick([...site.engineers, ...site.inspectors])
  const rectifier = chance.pick(site.builders)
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

const addAcceptance: Make = (store, site, time, chance) => {
  const { ProID, ProName, OrgID } = site.project
  const items = store.table(processItems).all().filter(({ ProcessAcceptanceType }) => ProcessAcceptanceType > 0)
  const { ProcessAcceptanceItemID, ProcessAcceptanceItemName, ProfessionID, ProfessionName } = chance.pick(items)
  const [applicant, acceptor] = [chance.pick(site.builders), chance.pick([...site.supervisors, ...site.engineers])]
  const decided = slashTime(laterThan(time, (chance.next() < 0.85 ? 1 : 2) * DAY, chance))
  const { BuildingUnitName: UnitName, ...place } = placeOf(site, chance)
  const ProcessAcceptanceID = sampleId(`acceptance ${ProID} ${chance.next()}`)
  const row = (name: string) => ({ ID: sampleId(`${ProcessAcceptanceID} ${name}`), ProcessAcceptanceID })
  const log = (LogType: number, { UserName, OrgName }: Person, CreateTime: string) => ({
    ...row(`log ${LogType}`), LogType, Content: '', CreaterName: UserName, CreaterCompanyLevelName: OrgName, CreateTime,
  })
  store.table(processAcceptances).put({
    ProcessAcceptanceID, ProID,
    ProcessAcceptanceModel: {
      ProcessAcceptanceID, ProcessAcceptanceItemID, ProcessAcceptanceItemName, ProfessionID, ProfessionName, ProID,
      ProName, ProjectOrgID: OrgID, Status: 2, AcceptanceAccountStr: acceptor.ID,
      AcceptanceAccountNameStr: acceptor.UserName,
      CcAccountStr: '', CcAccountNameStr: '', PositionStr: `${place.BuildingName}${place.FloorName}${place.RoomName}`,
      Schedule: 0, IsBasement: 0, AcceptanceNode: 0, CreaterID: applicant.ID, CreateTime: slashTime(time),
      DeclareTime: slashTime(time), EndTime: decided, UpdateTime: decided,
    },
    ProcessAcceptanceAaccountList: [{ ...row('acceptor'), AccountID: acceptor.ID, AccountType: 1 }],
    ProcessAcceptanceSiteList: [{ ...row('site'), ...place, UnitName, IsDeleted: false }],
    ProcessAcceptanceSiteLog: [log(1, applicant, slashTime(time)), log(2, acceptor, decided)],
    ProcessAcceptancePointList: [],
  })
}

const addMeasurement: Make = (store, site, time, chance) => {
  const { ProID, ProName } = site.project
  const items = store.table(measureItems).all()
  const measuredByRoom = items.filter(({ Level, MeasureMode }) => Level === 1 && MeasureMode === 2)
  const { MeasureItemID, MeasureItemName } = chance.pick(measuredByRoom)
  const [CheckObj, people] = chance.pick([[1, site.builders], [2, site.supervisors], [3, site.engineers]] as const)
  const measurer = chance.pick(people)
  const MeasureID = sampleId(`measurement ${ProID} ${chance.next()}`)
  const lines = items.filter(({ ParentID }) => ParentID === MeasureItemID).map(line => {
    const [Total, Burst] = [10 + chance.below(11), chance.below(3)]
    return {
      MeasureDetailID: sampleId(`${MeasureID} ${line.MeasureItemID}`), MeasureID, MeasureItemID: line.MeasureItemID,
      MeasureItemName: line.MeasureItemName, Total, Burst, PassRate: (Total - Burst) / Total,
    }
  })
  store.table(measurements).put({
    MeasureID, ProID, MeasureDetailList: lines, ImgFileList: [],
    MeasureModel: {
      MeasureID, ProID, ProName, BuildingUnitID: zeroId, ...placeOf(site, chance), MeasureItemID, MeasureItemName,
      CheckObj, PassRate: lines.reduce((sum, { PassRate }) => sum + PassRate, 0) / (lines.length || 1), Description: '',
      CreaterID: measurer.ID, UpdateName: measurer.UserName, CreateTime: slashTime(time), UpdateTime: slashTime(time),
    },
  })
}

/** What the sites have done in the last weeks and brought to its end. */
export function fill(store: Store): void {
  const chance = new Chance()
  for (const site of sitesOf(store)) {
    for (const make of [addProblem, addAcceptance, addMeasurement]) {
      for (const time of workTimes(site, chance)) make(store, site, time, chance)
    }
  }
}
