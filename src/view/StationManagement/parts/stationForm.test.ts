import { shell } from '@shell'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { memoryDatabase } from '../../../../tests/support/memoryDatabase'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { pressBack } from '@/app/backKey'
import { EventUtil } from '@/app/events'
import { DBUtils } from '@/db'
import { NativeUtil } from '@/native'
import { putStationProblemsInSession, type StationProblem, rowsOfDeletedCheckItems } from '@/services/stationManagement'
import { emptyStation, loadStoredStationRecord, stationPlaceFields } from '@/services/stationManagement/form'
import { readStoredStations } from '@/services/stationManagement/lists'
import type { StationFloorOrRoom } from '@/services/stationManagement/parts'
import type { MeasuredValue } from '@/services/stationManagement/records'
import { saveStation } from '@/services/stationManagement/store'
import { STATION_TABLES } from '@/services/stationManagement/tables'
import { pause } from '@/utils/pause'
import { useStationChoosers } from './stationChoices'
import { useStationForm } from './stationForm'

const { showDialog, query, SupervisorLogCreate } = vi.hoisted(() => ({
  showDialog: vi.fn(),
  query: {} as Record<string, string>,
  SupervisorLogCreate: vi.fn<(record: object) => Promise<void>>(),
}))
vi.mock('@/services/stationManagement/upload', () => ({ SupervisorLogCreate }))
vi.mock('@/native/ui', () => ({ NativeUI: { showDialog, showWaiting: () => ({ close: () => Promise.resolve() }) } }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query }) }))

const { BACK_BUTTON } = EventUtil.ENUMS
const closed = vi.fn()
const scope = effectScope()

beforeEach(async () => {
  memoryPhone.reset()
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  EventUtil.setDefaultHandler(BACK_BUTTON, closed)
})
afterEach(() => scope.stop())

it('going back from a new record asks the user even before any check, and can save a draft with type and place', async () => {
  NativeUtil.session('selectStationParts', { SupervisorTypeID: 't', SupervisorTypeName: '浇筑' })
  NativeUtil.storage('stationParts', { BuildingID: 'b', BuildingName: '1#楼', FloorID: 'f', FloorName: '2' })
  const { form } = scope.run(useStationForm)!
  await vi.waitUntil(() => form.ready)
  showDialog.mockResolvedValueOnce(-1).mockResolvedValueOnce(1)
  pressBack()
  await vi.waitUntil(() => showDialog.mock.calls.length === 1)
  expect([showDialog.mock.calls[0]!.slice(0, 2), closed.mock.calls]).toEqual([['提示', '是否保存？'], []])
  pressBack()
  await vi.waitUntil(() => closed.mock.calls.length)
  expect(memoryPhone.toasts).toEqual(['保存成功!'])
  expect(await readStoredStations()).toMatchObject([
    { SupervisorTypeName: '浇筑', BuildingName: '1#楼', FloorName: '2', missionStatus: 0 },
  ])
})

it('going back from a reopened draft asks about changed fields, but not about checks that are stored already', async () => {
  const { SupervisorLog } = emptyStation()
  await saveStation({ ...emptyStation(), SupervisorLog, saveLocalTime: 'draft', missionStatus: 0 })
  query.saveLocalTime = 'draft'
  onTestFinished(() => void delete query.saveLocalTime)
  const page = effectScope()
  const { form, keep } = page.run(useStationForm)!
  await vi.waitUntil(() => form.ready)
  showDialog.mockReset().mockResolvedValue(-1)
  closed.mockClear()
  form.values.SupervisorLog.CheckProblemDescription = 'finish'
  pressBack()
  await vi.waitUntil(() => showDialog.mock.calls.length)
  keep()
  pressBack()
  await vi.waitUntil(() => closed.mock.calls.length)
  expect(showDialog).toHaveBeenCalledTimes(1)
  page.stop()
})

it.each([
  ['a record of the server', null],
  ['the draft of such a record', { saveLocalTime: 'begun' }],
])('a value that is removed again from %s leaves neither a draft nor a question', async (_, draft) => {
  await DBUtils.saveRecords(STATION_TABLES.LOGS, 'SupervisorLogID', { SupervisorLogID: 'v' })
  const CheckDataList = [{ TargetValue: '180' } as MeasuredValue]
  if (draft) await saveStation({ ...(await loadStoredStationRecord('v')), CheckDataList, missionStatus: 0, ...draft })
  Object.assign(query, { ID: 'v', ...draft })
  onTestFinished(() => ['ID', 'saveLocalTime'].forEach((name) => delete query[name]))
  const page = effectScope()
  const { form, keep } = page.run(useStationForm)!
  await vi.waitUntil(() => form.ready)
  const drafts = async () =>
    (await readStoredStations()).filter((row) => row.SupervisorLogID === 'v' && row.saveLocalTime).length
  const measure = (values: MeasuredValue[]) => {
    form.values.CheckDataList = values
    form.values.SupervisorLog.CheckDataDescription = `${values.length}/7`
    keep()
  }
  measure(CheckDataList)
  await vi.waitFor(async () => expect(await drafts()).toBe(1))
  measure([])
  // Longer than the time after which the form saves changes by itself.
  await pause(600)
  expect(await drafts()).toBe(0)
  showDialog.mockClear()
  closed.mockClear()
  pressBack()
  await vi.waitUntil(() => closed.mock.calls.length)
  expect(showDialog).not.toHaveBeenCalled()
  page.stop()
})

it("a draft's field that is emptied again, as in the record of the server, is asked about, and the draft goes", async () => {
  await DBUtils.saveRecords(STATION_TABLES.LOGS, 'SupervisorLogID', { SupervisorLogID: 'u' })
  const { SupervisorLog, ...lists } = await loadStoredStationRecord('u')
  const begun = { ...SupervisorLog, CheckProblemDescription: null, Remark: '下雨停工' }
  await saveStation({ ...lists, SupervisorLog: begun, missionStatus: 0, saveLocalTime: 'rain' })
  Object.assign(query, { ID: 'u', saveLocalTime: 'rain' })
  onTestFinished(() => ['ID', 'saveLocalTime'].forEach((name) => delete query[name]))
  const page = effectScope()
  const { form } = page.run(useStationForm)!
  await vi.waitUntil(() => form.ready)
  showDialog.mockReset().mockResolvedValue(1)
  closed.mockClear()
  Object.assign(form.values.SupervisorLog, { Remark: '' })
  pressBack()
  await vi.waitUntil(() => closed.mock.calls.length)
  expect(showDialog).toHaveBeenCalledOnce()
  expect((await readStoredStations()).filter((row) => row.saveLocalTime)).toEqual([])
  page.stop()
})

it('after lost responses, the next attempt knows the version that was opened and all that were sent', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  query.ID = 'w'
  SupervisorLogCreate.mockRejectedValue(new Error('cut'))
  const stored = {
    ...emptyStation().SupervisorLog,
    SupervisorLogID: 'w',
    BuildingName: '1#楼',
    HandoverID: 'colleague',
  }
  await DBUtils.saveRecords(STATION_TABLES.LOGS, 'SupervisorLogID', stored)
  const page = effectScope()
  const { form } = page.run(useStationForm)!
  await vi.waitUntil(() => form.ready)
  for (const Remark of ['下雨', '下雨停工', '停工']) {
    form.values.SupervisorLog.Remark = Remark
    await form.submit()
  }
  page.stop()
  expect(SupervisorLogCreate.mock.lastCall![0]).toMatchObject({
    SupervisorLog: { Remark: '停工' },
    knownVersions: [null, '下雨', '下雨停工'].map((Remark) => ({ SupervisorLog: { Remark } })),
  })
})

it('a corrected waiting record is sent with its waiting version, which a synchronisation may have sent', async () => {
  const seen = emptyStation()
  Object.assign(seen.SupervisorLog, { SupervisorLogID: 'x', position: '1#楼', HandoverID: 'colleague' })
  const CheckDataList = [{ TargetValue: '300' } as MeasuredValue]
  await saveStation({ ...seen, CheckDataList, knownVersions: [seen], saveLocalTime: 'waiting', missionStatus: 200 })
  Object.assign(query, { ID: 'x', saveLocalTime: 'waiting' })
  onTestFinished(() => ['ID', 'saveLocalTime'].forEach((name) => delete query[name]))
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  SupervisorLogCreate.mockRejectedValue(new Error('cut'))
  const page = effectScope()
  const { form } = page.run(useStationForm)!
  await vi.waitUntil(() => form.ready)
  form.values.CheckDataList[0]!.TargetValue = '310'
  await form.submit()
  page.stop()
  expect(SupervisorLogCreate.mock.lastCall![0]).toMatchObject({
    CheckDataList: [{ TargetValue: '310' }],
    knownVersions: [{ CheckDataList: [] }, { CheckDataList }],
  })
})

it.each([
  ['a new record has no problems', undefined, 'finish'],
  ['a record from the server shows its older problems', 'w', '3'],
])('after its last problem on the phone is deleted, %s', async (_, SupervisorLogID, left) => {
  await DBUtils.saveRecords(STATION_TABLES.LOGS, 'SupervisorLogID', {
    SupervisorLogID: 'w',
    CheckProblemDescription: '3',
  })
  const station = emptyStation()
  Object.assign(station.SupervisorLog, { SupervisorLogID })
  const choices = effectScope()
  const keep = vi.fn()
  choices.run(() => useStationChoosers(station, keep))
  const texts: unknown[] = []
  for (const CheckProblemList of [[{ saveLocalTime: 'p' }], []] as StationProblem[][]) {
    putStationProblemsInSession({ CheckProblemList })
    keep.mockClear()
    EventUtil.trigger('construction_addProblem')
    await vi.waitUntil(() => keep.mock.calls.length)
    texts.push(station.SupervisorLog.CheckProblemDescription)
  }
  expect(texts).toEqual(['1', left])
  choices.stop()
})

it.each([
  ['the same place again keeps the marks of the record and its problems', 'f', '[{"left":1,"top":2}]'],
  ['another place removes the marks', 'other', null],
])('choosing %s', async (_, FloorID, marks) => {
  const station = emptyStation()
  const place = { BuildingID: 'b', BuildingName: '1#楼', FloorName: '2', FloorImg: 'plan.png' }
  const ProjectPicTagJson = '[{"left":1,"top":2}]'
  Object.assign(station.SupervisorLog, stationPlaceFields({ ...place, FloorID: 'f' } as StationFloorOrRoom), {
    ProjectPicTagJson,
  })
  station.CheckProblemList = [{ saveLocalTime: 'p', ProjectPicTagJson } as never]
  const choices = effectScope()
  const { choosePlace } = choices.run(() => useStationChoosers(station, vi.fn()))!
  const chosen = choosePlace()
  EventUtil.trigger('station_position', { ...place, FloorID, BuildingName: '一号楼' })
  await chosen
  expect(station.SupervisorLog.BuildingName).toBe('一号楼')
  expect([station.SupervisorLog.ProjectPicTagJson, station.CheckProblemList[0]!.ProjectPicTagJson]).toEqual([
    marks,
    marks ?? [],
  ])
  choices.stop()
})

it('verdicts and values of a check item that was deleted from the catalogue stay in the record', () => {
  const station = emptyStation()
  const choices = effectScope()
  choices.run(() => useStationChoosers(station, vi.fn()))
  const [gone, listed] = ['gone', 'listed'].map((SupervisorTypeCheckItemID) => ({ SupervisorTypeCheckItemID }))
  const answer = { list: [listed], totol: 1, unlisted: rowsOfDeletedCheckItems([gone!, listed!], [listed!]) }
  EventUtil.trigger('construction_description', answer)
  EventUtil.trigger('checkData_description', answer)
  expect(station).toMatchObject({
    ConstructionList: [listed, gone],
    CheckDataList: [listed, gone],
    SupervisorLog: { ConstructionDescription: 'finish', CheckDataDescription: 'finish' },
  })
  choices.stop()
})
