/*
 * Tests figures of the project portal by sending requests as different users of one sample
 * company. They cover complete floors, progress rows by unit, the scale of pass rates, refusals
 * for other projects and the right to see evaluations. The company is created once for the module
 * and shared, so the acceptances that the first test adds are still there in the later ones.
 */
import { expect, it } from 'vitest'
import { acceptanceStateIfFloorComplete } from '../../src/services/projectPortal/floors'
import type { BuildingProgress } from '../../src/services/projectPortal/records'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import { buildings, buildingUnits, floors, projects, rooms, sections } from '../company/records'
import { processItems } from '../dictionaries/records'
import type { listAcceptanceStatusByPlace } from '../work/processAcceptances'

const company = await SampleCompany.create()
const {
  store,
  project: { ProID },
} = company
const REGION_MANAGER = '13800000005'
const portal = company.sender('AppHome')
const acceptances = company.sender('ProcessAcceptance')

/**
 * A name that is missing from the sample data gives undefined here despite the type, and the test
 * then fails when it reads a property.
 */
const itemNamed = (ProcessAcceptanceItemName: string) =>
  store.table(processItems).where({ ProcessAcceptanceItemName })[0]!
const building = store.table(buildings).where({ ProjectID: ProID, BuildingName: '8#楼' })[0]!
const { BuildingID, PrimaryContractRangeID } = building

/**
 * Asks for the whole section, so the rows cover several buildings and callers must pick their own.
 */
async function progressOf(ProcessAcceptanceItemID: string) {
  const { PostContent } = await portal<BuildingProgress[]>(OWNER, 'GetProgressListByItem', {
    ContractRangeIDList: [PrimaryContractRangeID],
    ProcessAcceptanceItemID,
  })
  return PostContent
}

it('a floor is complete once its last room is accepted, both in the progress list and in the synchronised states', async () => {
  const item = itemNamed('墙砖铺贴')
  const storey = store.table(floors).where({ BuildingID, FloorName: '9' })[0]!
  const homes = store.table(rooms).where({ FloorID: storey.FloorID })
  // Takes the unit of the first room for the whole floor. This fits because the building has a
  // single unit, which the next test checks.
  const { BuildingUnitID: unit } = homes[0]!
  const stack = async () =>
    (await progressOf(item.ProcessAcceptanceItemID)).find((row) => row.BuildingID === BuildingID)!
  // Works out the state of the floor from the synchronised records, while isDark reads the
  // progress list that the server has already calculated. Checking both at each step shows whether
  // the two ways agree.
  const diagram = async () => {
    const { PostContent: states } = await acceptances<ReturnType<typeof listAcceptanceStatusByPlace>>(
      OWNER,
      'SynchronizeProcessAcceptanceSiteList',
      { ProjectGuidList: [ProID], BuildingID, LastUpdateTime: null },
    )
    const own = states.filter(
      (state) => state.FloorID === storey.FloorID && state.ProcessAcceptanceItemID === item.ProcessAcceptanceItemID,
    )
    return Boolean(acceptanceStateIfFloorComplete(item.ProcessAcceptanceType, own, { unit, rooms: homes.length }))
  }
  const isDark = async () => (await stack()).FloorList.some(({ FloorID }) => FloorID === storey.FloorID)
  // Takes two steps by two people: the contractor creates the acceptance and names the supervisor,
  // who then passes it. The ID from the first answer is needed for the second request.
  const accept = async (sites: typeof homes) => {
    const { PostContent: ID } = await acceptances<string>(CONTRACTOR, 'Create', {
      ProcessAcceptanceModel: {
        ProID,
        ProcessAcceptanceItemID: item.ProcessAcceptanceItemID,
        PositionStr: '8#楼',
        AcceptanceAccountStr: company.accountOf(SUPERVISOR),
      },
      ProcessAcceptanceSiteList: sites,
    })
    await acceptances(SUPERVISOR, 'ProcessAccepting', { ID, IsPass: true })
  }

  // Leaves out just one room, the closest a floor can come to being complete. Accepting that room
  // afterwards must change both results.
  await accept(homes.slice(1))
  expect([await isDark(), await diagram()]).toEqual([false, false])
  await accept(homes.slice(0, 1))
  expect([await isDark(), await diagram()]).toEqual([true, true])
  // Basement, eleven storeys and the roof.
  expect(await stack()).toMatchObject({
    FloorCount: 13,
    FloorForSale: 7,
    AllFloorGuidList: expect.toSatisfy((list) => list.length === 13),
  })
})

it('a building has a progress row for each unit, and an undivided one has a single row', async () => {
  const rows = await progressOf(itemNamed('混凝土浇筑').ProcessAcceptanceItemID)
  const unitsOf = (name: string) =>
    rows.filter(({ BuildingName }) => BuildingName === name).map(({ UnitName }) => UnitName)
  // A building with one unit and an undivided building both have one row, but only the first shows
  // a unit name.
  expect([unitsOf('7#楼'), unitsOf('8#楼'), unitsOf('S-1#商铺')]).toEqual([['1', '2'], ['1'], ['']])
  expect(store.table(buildingUnits).where({ BuildingID })).toHaveLength(1)
  // Looks at the rows of all buildings, so a unit of another building without any complete floor
  // would also appear here and fail the test.
  expect(rows.filter(({ FloorList }) => !FloorList.length).map(({ BuildingName }) => BuildingName)).toEqual([
    'S-1#商铺',
  ])
})

it('pass rates are fractions for measurements, and percentages for acceptances and materials', async () => {
  const { PostContent: measured } = await company.sender('Measure')<{ PassRate: number; CheckObj: number }[]>(
    OWNER,
    'GetMeasurePassRate',
    { PrimaryContractRangeID },
  )
  expect(new Set(measured.map(({ CheckObj }) => CheckObj))).toEqual(new Set([1, 2, 3]))
  // The upper limit of 1 tells a fraction from a percentage: 95 would fail here. The lower limit
  // of 50 for the acceptances below does the reverse, as 0.95 would fail there.
  expect(measured.every(({ PassRate }) => PassRate > 0 && PassRate <= 1)).toBe(true)
  const { PostContent: timely } = await acceptances<{ Name: string; CCount: number }[]>(
    OWNER,
    'GetProcessAcceptanceTimelyPassRate',
    { ContractRangeID: PrimaryContractRangeID, ProID },
  )
  expect(timely.find(({ Name }) => Name === '混凝土浇筑')!.CCount).toSatisfy((rate: number) => rate > 50 && rate <= 100)
  const order = async (OrderBy: string) =>
    (
      await company.sender('MaterialAcceptance')<{ PassRate: number }[]>(
        OWNER,
        'GetMaterialAcceptanceMaterialTypeList',
        { ProID, OrderBy },
      )
    ).PostContent.map(({ PassRate }) => PassRate)
  const rising = await order('PassRate asc')
  // The length is compared too, because an empty list would count as sorted. The list is copied
  // first, since sort changes the array it is called on.
  expect([rising.length, rising]).toEqual([10, [...rising].sort((one, other) => one - other)])
  // Adding 100 to the list demands a top rate of at least 100. If the best rate were 98, Math.max
  // would still give 100 and the test would fail.
  expect((await order('PassRate desc'))[0]).toBe(Math.max(...rising, 100))
})

// The actions name the project and section in different fields, so each row builds its own content
// from the two IDs. The last one sends the project ID itself instead of an object.
it.each<[controller: string, action: string, content: (place: string, section: string) => unknown]>([
  [
    'AppHome',
    'GetProgressListByItem',
    (_, section) => ({ ContractRangeIDList: [section], ProcessAcceptanceItemID: '' }),
  ],
  ['Measure', 'GetMeasurePassRate', (_, section) => ({ PrimaryContractRangeID: section })],
  [
    'ProcessAcceptance',
    'GetProcessAcceptanceTimelyPassRate',
    (place, section) => ({ ProID: place, ContractRangeID: section }),
  ],
  [
    'MaterialAcceptance',
    'GetMaterialAcceptanceMaterialTypeList',
    (place) => ({ ProID: place, OrderBy: 'PassRate desc' }),
  ],
  ['Schedule', 'GetSchedulePageList', (place) => ({ ProID: place, Status: 1 })],
  ['ZEBInspectionBatch', 'GetInspectionBatchPage', (place) => place],
])('%s/%s refuses projects on which the user does not work', async (controller, action, content) => {
  const other = store.table(projects).where({ ProName: '锦城里' })[0]!.ProID
  const section = store.table(sections).where({ ProID: other })[0]!.PrimaryContractRangeID
  expect((await company.sender(controller)(REGION_MANAGER, action, content(other, section))).Msg).toBe('您不在此项目中')
})

it('evaluations need a right of their own, and only some have a report', async () => {
  const ask = company.sender('ZEBInspectionBatch')
  // The owner does work on this project, as the tests above show, so this refusal concerns the
  // right and not the project.
  expect((await ask(OWNER, 'GetInspectionBatchPage', ProID)).State).toBe(7)
  const {
    PostContent: { Items },
  } = await ask<{ Items: { AssessmentReportUrl: string }[] }>(REGION_MANAGER, 'GetInspectionBatchPage', ProID)
  // Reduces the reports to whether there is one. Both values must occur, and the default sort puts
  // false before true because it compares them as text.
  expect([...new Set(Items.map(({ AssessmentReportUrl }) => Boolean(AssessmentReportUrl)))].sort()).toEqual([
    false,
    true,
  ])
})
