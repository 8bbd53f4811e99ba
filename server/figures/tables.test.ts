import { expect, it } from 'vitest'
import { rowWithAcceptanceRates as withAcceptanceRates } from '../../src/services/reports/acceptances'
import { CONTRACTOR, SampleCompany } from '../../tests/support/sampleCompany'
import { buildings, projects, sampleId } from '../company/records'
import { HOUR, DAY, timeWithSlashes } from '../times'
import { incContracts } from '../work/contracts'
import { materialAcceptances } from '../work/materialAcceptances'
import { measurements } from '../work/measuredQuantity'
import { pileCounts, piles, pilingDeclarations } from '../work/piles'
import { processAcceptances } from '../work/processAcceptances'
import { scheduleItems } from '../work/progressPlans'

const GROUP = '13800000006'
const company = await SampleCompany.create()
const { store } = company
/** A project without any records, in which each test creates its own. */
const { ProID, ProName, RegionOrgID, ParentProID } = store.table(projects).where({ ProName: '望海苑' })[0]!
const now = Date.now()
const around = { StartTime: timeWithSlashes(now - 10 * DAY), EndTime: timeWithSlashes(now + 10 * DAY) }

type Row = Record<string, unknown>

const ask = async <Content = Row[]>(action: string, place: object = {}) => {
  const [controller, name] = [action.split('/').slice(0, -1).join('/'), action.split('/').at(-1)!]
  return (await company.sender(controller)<Content>(GROUP, name, { ...around, ...place })).PostContent
}

/** The row of this project in a table of all projects in its region. */
const projectIn = async (list: string, period = {}) =>
  (await ask(list, { ...period, RegionOrgID })).find((row) => Object.values(row).includes(ProName))!

/** The figures of a report for the region and the project, and the total above its table. */
async function figuresOf(list: string, summary: string) {
  const region = (await ask(list)).find((row) => row.RegionOrgID === RegionOrgID)!
  return { region, project: await projectIn(list), sum: await ask<Row>(summary, { RegionOrgID }) }
}

it('of 200 acceptances 87 are late, and 14 were rejected before they passed', async () => {
  const [acceptance] = store
    .table(processAcceptances)
    .all()
    .filter(({ ProcessAcceptanceModel }) => ProcessAcceptanceModel.Status === 2)
  store.change(() =>
    Array.from({ length: 200 }, (_, number) => {
      const ProcessAcceptanceID = sampleId(`counted acceptance ${number}`)
      const DeclareTime = timeWithSlashes(now - 9 * DAY)
      return store.table(processAcceptances).put({
        ...acceptance!,
        ProcessAcceptanceID,
        ProID,
        ProcessAcceptanceModel: {
          ...acceptance!.ProcessAcceptanceModel,
          ProcessAcceptanceID,
          ProID,
          CreateTime: DeclareTime,
          DeclareTime,
          EndTime: timeWithSlashes(now - (number < 87 ? 1 : 9) * DAY + HOUR / 60),
        },
        ProcessAcceptanceSiteLog: acceptance!.ProcessAcceptanceSiteLog.map((log) => ({
          ...log,
          LogType: number < 186 ? log.LogType : 200,
        })),
      })
    }),
  )
  const { region, project, sum } = await figuresOf(
    'ProcessAcceptance/GetRegionProcessAcceptanceStatistics',
    'ProcessAcceptance/GetProcessAcceptanceInfo',
  )
  const expected = { TotalCount: 200, OverdueCount: 87, NotPassCount: 14 }
  expect([region, project]).toMatchObject([expected, expected])
  expect(sum).toEqual({ TotalCount: 200, OnTimeRate: 56, OverdueCount: 87 })
  expect(withAcceptanceRates({ ...expected })).toMatchObject({ Percentage1: 56, Percentage2: 93 })
})

it('of 4321 points 57 are out of tolerance', async () => {
  const [measurement] = store.table(measurements).all()
  const [line] = measurement!.MeasureDetailList
  store.change(() =>
    [
      [4000, 57, 1],
      [321, 0, 3],
    ].forEach(([Total, Burst, CheckObj]) => {
      const MeasureID = sampleId(`counted measurement ${CheckObj}`)
      store.table(measurements).put({
        ...measurement!,
        MeasureID,
        ProID,
        MeasureDetailList: [{ ...line!, Total: Total!, Burst: Burst! }],
        MeasureModel: {
          ...measurement!.MeasureModel,
          MeasureID,
          ProID,
          CheckObj: CheckObj as 1 | 3,
          CreateTime: timeWithSlashes(now),
        },
      })
    }),
  )
  const { region, project, sum } = await figuresOf('Measure/GetRegionMeasureCountList', 'Measure/GetMeasureCount')
  const expected = {
    ActualSpotCount: 4321,
    BurstCount: 57,
    ActualRecordCount: 2,
    BuilderActualSpotCount: 4000,
    SupervisorActualSpotCount: 0,
    PartyAActualSpotCount: 321,
  }
  expect([region, project]).toMatchObject([expected, expected])
  expect(sum).toEqual({ ActualRecordCount: 2, ActualSpotCount: 4321, PassRate: 98.68 })
})

it('of 8 nodes 3 were done in time and 1 late, and 4 are still to come', async () => {
  const [node] = store.table(scheduleItems).all()
  store.change(() =>
    [-5, -5, -5, -5, 2, 2, 3, 4].forEach((due, number) =>
      store.table(scheduleItems).put({
        ...node!,
        ScheduleItemID: sampleId(`counted node ${number}`),
        ScheduleID: sampleId('counted plan'),
        ProID,
        CompleteTime: timeWithSlashes(now + due * DAY),
        Status: due < 0 ? 2 : 1,
        ActualCompleteTime: due < 0 ? timeWithSlashes(now - 4 * DAY - (number < 3 ? 2 : 0) * DAY) : null,
      }),
    ),
  )
  const { region, project, sum } = await figuresOf('Schedule/GetScheduleCountList', 'Schedule/GetScheduleCount')
  const expected = { ACount: 4, BCount: 3, CCount: 0 }
  expect([region, project, sum]).toMatchObject([expected, { ...expected, ProjectID: ProID }, expected])
  const [plan] = await ask('Schedule/GetBuildingPlan', { ProjectID: ProID })
  expect(plan).toMatchObject({ OnTimeRate: 75, DelayCount: 1 })
})

it('of 8 piles 5 were declared in time, 2 late, 1 not yet, and 18 of 50 stand', async () => {
  const [pile, contract] = [store.table(piles).all()[0]!, store.table(incContracts).all()[0]!]
  const IncContractID = sampleId('counted contract')
  store.change(() => {
    store.table(incContracts).put({ ...contract, IncContractID, ProID })
    store.table(pileCounts).put({
      PilingApplyItemID: sampleId('counted piles'),
      IncContractID,
      ContractName: '',
      ImgCount: '50',
      ItemName: pile.PilingTypeName,
      ParameterExtID: pile.PilingRadiusID,
      ParameterExtName: pile.PilingRadiusName,
    })
    const ids = Array.from(
      { length: 18 },
      (_, number) =>
        store.table(piles).put({
          ...pile,
          PilingAcceptanceID: sampleId(`counted pile ${number}`),
          IncContractID,
          ProjectID: ProID,
          ApplyTime: timeWithSlashes(now - (number < 8 ? 9 : 40) * DAY),
        }).PilingAcceptanceID,
    )
    const [declaration] = store.table(pilingDeclarations).all()
    ;[
      [ids.slice(0, 5), 2.5],
      [ids.slice(5, 7), 1],
    ].forEach(([own, ago]) =>
      store.table(pilingDeclarations).put({
        ...declaration!,
        PilingApplyID: sampleId(`counted declaration ${String(ago)}`),
        IncContractID,
        ProID,
        Status: 4,
        ApplyTime: timeWithSlashes(now - Number(ago) * DAY),
        piles: own as string[],
      }),
    )
  })
  const expected = { Sum: 8, Acount: 5, AcountPercent: 63, Bcount: 2 }
  const progress = { ...expected, ImgSum: 50, SumCountAll: 18, AllPercent: 36 }
  const regions = await ask('PilingApply/GetRegionPilingSumAcountStatistics')
  expect(regions.find((row) => row.RegionOrgID === RegionOrgID)).toMatchObject(expected)
  expect(await ask('PilingApply/GetPilingSumAcount', { RegionOrgID })).toMatchObject(expected)
  expect(
    await projectIn('PilingApply/GetProjectPilingSumAcountStatisticsParent', { OrderBy: 'AcountPercent DESC' }),
  ).toMatchObject(progress)
  expect(
    await ask('PilingApply/GetProjectPilingSumAcountPilingTypeNameStatisticsParent', { ParentProjectID: ParentProID }),
  ).toMatchObject([{ ...progress, PilingTypeName: pile.PilingTypeName }])
})

it('a delivery is late from the second day after the planned one, and its waiting time begins with its arrival', async () => {
  const delivery = store
    .table(materialAcceptances)
    .all()
    .find(({ TrackList, Status }) => Status === 4 && TrackList.length === 3)!
  const days = ['2026-03-02', '2026-03-03', '2026-03-03']
  store.change(() =>
    [
      ['2026-03-04 10:00:00', 4, 1],
      ['2026-03-04 23:59:59', 4, 2],
      ['2026-03-05 00:00:00', 8, 2],
    ].forEach(([time, Status, kind], number) =>
      store.table(materialAcceptances).put({
        ...delivery,
        MaterialAcceptanceID: sampleId(`counted delivery ${number}`),
        ProjectID: ProID,
        Status: Number(Status),
        PlanDate: days[number]!,
        SupplyCategoryType: Number(kind),
        AcceptanceTime: String(time),
        TrackList: delivery.TrackList.map((track, step) => ({
          ...track,
          TrackingModel: { ...track.TrackingModel, CreateTime: `2026-03-04 0${step * (number + 1)}:30:00` },
        })),
      }),
    ),
  )
  const march = { StartTime: '2026-03-01 00:00:00 ', EndTime: '2026-03-31 23:59:59 ' }
  expect(await projectIn('MaterialAcceptance/GetRegionMaterialAcceptanceStatistics', march)).toMatchObject({
    TotalCount: 3,
    NotOverdueCount: 1,
    OverdueCount: 2,
    AcceptancePassCount: 2,
    ProvidedByTotalCount: 1,
    ProvidedByOverdueCount: 1,
  })
  const people = (Type: number) => ask('MaterialAcceptance/GetAcceptorInfo', { ...march, ProjectID: ProID, Type })
  expect(await people(1)).toEqual([
    { AcceptorID: delivery.SupervisorID, Acceptor: delivery.SupervisorName, TotalCount: 3, Hour: 2 },
  ])
  expect(await people(2)).toEqual([
    { AcceptorID: delivery.ConstructionID, Acceptor: delivery.ConstructionName, TotalCount: 3, Hour: 4 },
  ])
})

it('foundation pits count by their newest observation, and machines with warnings by their kind', async () => {
  const regions = await ask('Statistics/GetFoundationPitSchemeRegionList')
  const sum = (rows: Row[], key: string) => rows.reduce((total, row) => total + Number(row[key]), 0)
  const tile = await ask<Row>('Statistics/GetFoundationPitCount')
  expect([sum(regions, 'CCount'), sum(regions, 'BCount')]).toEqual([tile.CCount, tile.BCount])
  const east = regions.find((row) => row.ProjectRegionOrgName === '华东区域')!
  const pits = await ask('Engineering/FoundationPitScheme/GetList', {
    ProjectRegionOrgID: east.ProjectRegionOrgID,
    OrderBy: 'IsEnable DESC,CreateTime desc',
    IsPerfect: 1,
    IsDeleted: 0,
    IsEnable: 1,
  })
  const count = (field: string, value: unknown) => pits.filter((row) => row[field] === value).length
  expect([count('ObservationState', 2), count('ObservationState', 1), count('IsHistoricalWarning', true)]).toEqual([
    east.CCount,
    east.BCount,
    east.FCount,
  ])
  const schemes = company.sender('Engineering/FoundationPitScheme')
  const opened = pits.map((row) =>
    schemes<{ FoundationPitSchemeModel: Row }>(GROUP, 'GetSingle', row.FoundationPitSchemeID),
  )
  expect(
    (await Promise.all(opened)).map(({ PostContent }) => PostContent.FoundationPitSchemeModel.ProjectName),
  ).toEqual(pits.map((row) => row.ProjectName))

  const sender = company.sender('Engineering/MechanicalEquipment')
  const { PostContent: machines, Callback } = await sender<Row[]>(GROUP, 'GetOrgEquipmentReport', null)
  const kinds = Callback as { ParameterExtID: string }[]
  expect(kinds).toHaveLength(3)
  const ofKinds = kinds.reduce((total, kind) => total + sum(machines, kind.ParameterExtID.replaceAll('-', '_')), 0)
  const { PostContent: all } = await sender<Row>(GROUP, 'GetEquipmentCount', { RegionOrgID: null })
  expect([sum(machines, 'EMCount'), sum(machines, 'ERCount'), ofKinds]).toEqual([all.Count, all.ERCount, all.ERCount])
  expect(all.ERCount).toBeGreaterThan(0)
})

it('a table includes buildings without records, and refuses an unknown order', async () => {
  const { ProID: ProjectID } = company.project
  const rows = await ask('ProcessAcceptance/GetProProcessAcceptanceBuildingStatistics', { ProjectID })
  expect(rows).toHaveLength(store.table(buildings).where({ ProjectID }).length)
  const order = { ...around, OrderBy: 'Sum DESC' }
  expect(await company.sender('PilingApply')(GROUP, 'GetRegionPilingSumAcountStatistics', order)).toMatchObject({
    State: 2,
    Msg: '不支持的排序方式',
  })
})

it.each([
  'ProcessAcceptance/GetRegionProcessAcceptanceStatistics',
  'ProcessAcceptance/GetProProcessAcceptanceBuildingStatistics',
  'MaterialAcceptance/GetRegionMaterialAcceptanceStatistics',
  'MaterialAcceptance/GetAcceptorInfo',
  'MaterialAcceptance/GetMaterialTypeInfo',
  'Measure/GetRegionMeasureCountList',
  'Measure/GetProjectMeasureCountList',
  'Measure/GetBuildMeasureCountList',
  'Schedule/GetScheduleCountList',
  'PilingApply/GetRegionPilingSumAcountStatistics',
  'PilingApply/GetProjectPilingSumAcountStatisticsParent',
  'PilingApply/GetProjectPilingSumAcountPilingTypeNameStatisticsParent',
  'Statistics/GetFoundationPitSchemeRegionList',
  'Engineering/FoundationPitScheme/GetList',
  'Engineering/MechanicalEquipment/GetOrgEquipmentReport',
  'Engineering/MechanicalEquipment/GetProjectEquipmentReport',
])('%s refuses users without the right to this report', async (action) => {
  const [, controller, name] = /(.*)\/(.*)/.exec(action)!
  expect((await company.sender(controller!)(CONTRACTOR, name!, around)).State).toBe(7)
})
