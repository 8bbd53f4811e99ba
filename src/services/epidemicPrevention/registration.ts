import { timeText, Utils } from '@/utils'
import { type FormCheck, createRequiredNestedFieldCheck } from '@/utils/mistakes'
import { isValidTemperature } from './checks'
import type { ContactHistory, HealthCheck, PersonnelRecord, RecentTravel, WorkerRecord } from './records'
import { type PhotoRequirements, PHOTO_REQUIRED, type WorkerPhoto } from './workers'

export interface WorkerRegistrationValues {
  person: PersonnelRecord
  travel: RecentTravel
  contact: ContactHistory
  /** The first health check of a new worker. */
  detection: HealthCheck
  /** The newest health check of a known worker. The form doesn't show it, and the server gets it back unchanged. */
  newestCheck?: WorkerRecord['DetectionInformationModel']
  head: WorkerPhoto[]
  locusMap: WorkerPhoto[]
  reports: WorkerPhoto[]
}

export const emptyWorkerRegistration: WorkerRegistrationValues = {
  person: {
    HeadImg: '',
    Name: '',
    Mobile: '',
    IDCard: '',
    SubordinateUnitsID: '',
    SubordinateUnitsName: '',
    WorkTypeID: '',
    WorkTypeName: '',
    WorkTypeParentID: '',
    WorkTypeParentName: '',
    IsRework: true,
    LocusMapImg: '',
    Imgs: '',
  },
  travel: {
    StartingPoint: '',
    ProvinceID: '',
    ProvinceName: '',
    CityID: '',
    CityName: '',
    Vehicle: '',
    FlightNumber: '',
    TravelDate: null,
  },
  contact: { IsStay: null, IsContact: null, Remark: '' },
  detection: { Temperature: null, IsDiscomfort: null, Remark: '' },
  head: [],
  locusMap: [],
  reports: [],
}

export const travelVehicles = ['飞机', '高铁', '大巴', '自驾', '其他'].map((name) => ({ name }))

/** Planes, trains and coaches have a trip number, by which fellow passengers can be found. */
export const hasTripNumber = (vehicle: string) => ['飞机', '高铁', '大巴'].includes(vehicle)

const isAnswered = (answer: boolean | null) => typeof answer === 'boolean'

/** The form's rules. `isNew` adds those for the health check, which only a new worker needs. */
export function workerRegistrationRules(
  isNew: boolean,
  needs: () => PhotoRequirements,
): FormCheck<WorkerRegistrationValues>[] {
  const checksOfNew: FormCheck<WorkerRegistrationValues>[] = [
    createRequiredNestedFieldCheck('detection', 'Temperature', '请输入体温'),
    [({ detection }) => isValidTemperature(detection.Temperature), '体温请输入数字或小数', 'Temperature'],
    [({ detection }) => isAnswered(detection.IsDiscomfort), '请选择是否出现乏力发烧症状', 'IsDiscomfort'],
    [({ detection }) => !detection.IsDiscomfort || detection.Remark?.trim(), '请输入症状说明', 'Remark'],
  ]
  return [
    [({ person }) => person.Name.trim(), '请输入姓名', 'Name'],
    createRequiredNestedFieldCheck('person', 'Mobile', '请输入手机号码'),
    [({ person }) => Utils.Regex.checkPhoneStr(person.Mobile), '手机号码格式不正确', 'Mobile'],
    createRequiredNestedFieldCheck('person', 'IDCard', '请输入身份证号码'),
    [({ person }) => Utils.Regex.checkIDCardCode(person.IDCard), '身份证号码格式不正确', 'IDCard'],
    [({ person }) => person.WorkTypeID && person.WorkTypeName, '请选择工种', 'WorkTypeID'],
    [
      ({ travel }) => travel.ProvinceID && travel.ProvinceName && travel.CityID && travel.CityName,
      '请选择出发地',
      'ProvinceID',
    ],
    createRequiredNestedFieldCheck('travel', 'Vehicle', '请选择交通工具'),
    [({ travel }) => !hasTripNumber(travel.Vehicle) || travel.FlightNumber?.trim(), '请输入车次/航班', 'FlightNumber'],
    createRequiredNestedFieldCheck('travel', 'TravelDate', '请选择出行日期'),
    [({ contact }) => isAnswered(contact.IsStay), '请确定是否有湖北接触史', 'IsStay'],
    [({ contact }) => isAnswered(contact.IsContact), '请确定是否有病例接触史', 'IsContact'],
    ...(isNew ? checksOfNew : []),
    [({ locusMap }) => needs().locusMap !== PHOTO_REQUIRED || locusMap.length, '请上传人员轨迹图', 'locusMap'],
    [({ reports }) => needs().report !== PHOTO_REQUIRED || reports.length, '请上传健康报告', 'reports'],
  ]
}

/** Converts the form's values for the server. `photos` holds the addresses of the uploaded photos. */
export function toWorkerRecord(
  { person, travel, contact, detection, newestCheck }: WorkerRegistrationValues,
  photos: Pick<PersonnelRecord, 'HeadImg' | 'LocusMapImg' | 'Imgs'>,
): WorkerRecord {
  const { FlightNumber, ...journey } = travel
  const { Remark, ...check } = detection
  const firstCheck = { ...check, ...(detection.IsDiscomfort && { Remark }) }
  return {
    PersonnelRecordModel: { ...person, ...photos, IsRework: true },
    RecentTravelModel: {
      ...journey,
      ...(hasTripNumber(travel.Vehicle) && { FlightNumber }),
      TravelDate: travel.TravelDate && timeText(travel.TravelDate, 'yyyy/MM/dd'),
    },
    ContactHistoryModel: contact,
    DetectionInformationModel: newestCheck === undefined ? firstCheck : newestCheck,
  }
}
