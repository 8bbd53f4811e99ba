import { expect, it } from 'vitest'
import { findMistakeMessage } from '@/utils/mistakes'
import {
  toWorkerRecord,
  workerRegistrationRules,
  emptyWorkerRegistration,
  type WorkerRegistrationValues,
} from './registration'
import { regionTable } from './regions'

const photo = { source: '_doc/a.jpg' }
const complete: WorkerRegistrationValues = {
  person: {
    ...emptyWorkerRegistration.person,
    Name: '罗大山',
    Mobile: '13700001234',
    IDCard: '42010119800101123X',
    WorkTypeID: '11',
    WorkTypeName: '钢筋 工',
  },
  travel: {
    ...emptyWorkerRegistration.travel,
    ProvinceID: '714',
    ProvinceName: '湖北',
    CityID: '3261',
    CityName: '武汉',
    Vehicle: '高铁',
    FlightNumber: 'G1024',
    TravelDate: '2026-03-09',
  },
  contact: { IsStay: true, IsContact: false, Remark: '' },
  detection: { Temperature: '36.5', IsDiscomfort: false, Remark: '咳嗽' },
  head: [],
  locusMap: [photo],
  reports: [photo],
}
const needs = { locusMap: 2, report: 2 }

it.each<[change: object, message: string | undefined]>([
  [{}, undefined],
  [{ person: { Mobile: '12700001234' } }, '手机号码格式不正确'],
  [{ person: { IDCard: '4201011980010112' } }, '身份证号码格式不正确'],
  [{ travel: { CityID: '', CityName: '' } }, '请选择出发地'],
  [{ travel: { FlightNumber: '' } }, '请输入车次/航班'],
  [{ travel: { FlightNumber: '', Vehicle: '自驾' } }, undefined],
  [{ detection: { Temperature: '36.' } }, '体温请输入数字或小数'],
  [{ detection: { Temperature: '1e3' } }, '体温请输入数字或小数'],
  [{ detection: { IsDiscomfort: true, Remark: '' } }, '请输入症状说明'],
  [{ locusMap: [], reports: [] }, '请上传人员轨迹图'],
])('a registration with %j gives the message %s', (change, message) => {
  const values = Object.fromEntries(
    Object.entries(complete).map(([part, value]) => {
      const changed = change[part as never] as object | undefined
      return [part, Array.isArray(value) ? (changed ?? value) : { ...value, ...changed }]
    }),
  ) as unknown as WorkerRegistrationValues
  expect(
    findMistakeMessage(
      values,
      workerRegistrationRules(true, () => needs),
    ),
  ).toBe(message)
})

it('a trip by car is sent without a trip number, and a worker without symptoms without a remark', () => {
  const record = toWorkerRecord(
    { ...complete, travel: { ...complete.travel, Vehicle: '自驾' } },
    { HeadImg: 'a', LocusMapImg: '', Imgs: 'b,c' },
  )
  expect(record.RecentTravelModel).not.toHaveProperty('FlightNumber')
  expect(record.RecentTravelModel.TravelDate).toBe('2026/03/09')
  expect(record.DetectionInformationModel).toEqual({ Temperature: '36.5', IsDiscomfort: false })
  expect(record.PersonnelRecordModel).toMatchObject({
    HeadImg: 'a',
    Imgs: 'b,c',
    IsRework: true,
    WorkTypeName: '钢筋 工',
  })
})

it('regions have the ids of the server', () => {
  expect(regionTable).toHaveLength(509)
  expect(regionTable.slice(1, 35).every(({ Layer, ParentID }) => Layer === 1 && ParentID === 45)).toBe(true)
  expect(regionTable.find(({ RegionID }) => RegionID === 3064)).toMatchObject({ NameCn: '昌平', ParentID: 702 })
  expect(regionTable.at(-1)).toMatchObject({ RegionID: 3521, NameCn: '舟山', ParentID: 734 })
})
