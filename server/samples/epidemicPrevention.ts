import { type HealthCheck, PREVENTION_SETTING_IDS } from '../../src/services/epidemicPrevention/records'
import { sumOfDecimals } from '../../src/utils/decimals'
import { sampleId } from '../company/records'
import { parameterExtensions, settingParameters } from '../dictionaries/records'
import { sitePhotoAddress } from '../drawings/photos'
import type { Store } from '../store/store'
import { DAY, HOUR, timeWithDashes, timeWithSlashes, startOfDay } from '../times'
import { disinfectionAreas, disinfections } from '../work/disinfections'
import { preventionStockCounts } from '../work/preventionStocks'
import { healthChecks, siteWorkers } from '../work/siteWorkers'
import { Chance, type Site, sitesOf } from './parts/sites'

const trades: Record<string, string[]> = {
  土建: ['钢筋工', '木工', '混凝土工', '架子工'],
  安装: ['电工', '管道工', '焊工'],
  管理: ['施工员', '安全员'],
  保洁: [],
}

/** Users enter the needed amount themselves where a material has no formula. */
const materials: [name: string, unit: string, formula: string, stock: number][] = [
  ['一次性口罩', '个', '[已返工人数]*2', 500],
  ['消毒液', '升', '[已返工人数]*0.3', 12],
  ['防护服', '套', '([已返工人数]+3)/8*2-1', 10],
  ['额温枪', '把', '', 6],
  ['护目镜', '副', '', 20],
]

const areas = ['工地出入口', '项目部办公区', '工人生活区', '食堂', '施工电梯']
const surnames = '罗蒋谢邓彭曾萧田董潘袁蔡余杜叶程魏苏'
const givenNames = ['大山', '建国', '小军', '德福', '永强', '春生', '志勇', '长林', '玉柱', '卫东', '海生']

function fillSettings(store: Store): void {
  for (const [ParameterID, Value] of [
    [PREVENTION_SETTING_IDS.DAILY_LIMIT, '3'],
    [PREVENTION_SETTING_IDS.HEALTH_REPORT, '2'],
    [PREVENTION_SETTING_IDS.LOCUS_MAP, '3'],
  ] as const) {
    store.table(settingParameters).put({ ParameterID, Code: '', Value })
  }
  let Number = 0
  const add = (
    ParameterID: string,
    ItemName: string,
    ParameterExtName: string,
    ParameterExtValue: string,
    more: object,
  ) =>
    store.table(parameterExtensions).put({
      ParameterExtID: sampleId(`${ItemName} ${ParameterExtName}`),
      ParameterID,
      ItemName,
      ParameterExtName,
      ParameterExtValue,
      Number: ++Number,
      IsMust: false,
      ...more,
    })
  for (const [trade, kinds] of Object.entries(trades)) {
    add(PREVENTION_SETTING_IDS.WORK_TYPES, '工种', trade, sampleId(`trade ${trade}`), { ParameterValueID: '' })
    for (const kind of kinds)
      add(PREVENTION_SETTING_IDS.WORK_TYPES, '工种', kind, sampleId(`trade ${kind}`), {
        ParameterValueID: sampleId(`trade ${trade}`),
      })
  }
  for (const [name, unit, Value] of materials) add(PREVENTION_SETTING_IDS.MATERIALS, '防疫物资', name, unit, { Value })
}

const NORMAL: HealthCheck = { Temperature: 1, IsDiscomfort: false, Remark: '' }
const unwell: HealthCheck[] = [
  { Temperature: 100, IsDiscomfort: false, Remark: '已安排就医' },
  { Temperature: 37.6, IsDiscomfort: true, Remark: '咽痛' },
  { Temperature: 36.8, IsDiscomfort: true, Remark: '轻微咳嗽' },
]

/**
 * Adds a worker. One in six hasn't returned to the site. One in five has stayed in a risk area, and one in five of
 * those who have returned was unwell at the last health check.
 */
function addWorker(
  store: Store,
  { project: { ProID: ProjectID }, builders, trades: subcontractors }: Site,
  place: number,
  chance: Chance,
): void {
  const PRID = sampleId(`worker ${ProjectID} ${place}`)
  const firm = chance.pick([...builders, ...subcontractors])
  const trade = chance.pick(Object.keys(trades))
  const kind = trades[trade]!.length ? chance.pick(trades[trade]!) : ''
  const IsRework = place % 6 !== 5
  const isFollowed = place % 5 === 1
  const photo = (number: number) => sitePhotoAddress('mended', 200 + ((place + number) % 20))
  store.table(siteWorkers).put({
    PRID,
    ProjectID,
    Name: surnames[place % surnames.length]! + givenNames[Math.floor(place / 2) % givenNames.length]!,
    Mobile: `136${String(10_000_000 + place * 37)}`,
    IDCard: `5101${String(1970 + (place % 35))}0${1 + (place % 9)}1${place % 9}${String(1000 + (place % 9000))}`
      .padEnd(18, '0')
      .slice(0, 18),
    HeadImg: '',
    SubordinateUnitsID: firm.OrgID,
    SubordinateUnitsName: firm.OrgName,
    WorkTypeID: sampleId(`trade ${kind || trade}`),
    WorkTypeName: kind || trade,
    WorkTypeParentID: kind && sampleId(`trade ${trade}`),
    WorkTypeParentName: kind && trade,
    IsRework,
    LocusMapImg: place % 2 ? '' : photo(0),
    Imgs: [photo(1), photo(2)].slice(0, 1 + (place % 2)).join(),
    travel: {
      StartingPoint: '四川/达州',
      ProvinceID: '728',
      ProvinceName: '四川',
      CityID: '3412',
      CityName: '达州',
      Vehicle: place % 2 ? '高铁' : '自驾',
      FlightNumber: place % 2 ? 'D2206' : '',
      TravelDate: timeWithSlashes(Date.now() - (20 + (place % 9)) * DAY).slice(0, 10),
    },
    contact: { IsStay: isFollowed, IsContact: false, Remark: isFollowed ? '途经武汉，未下车' : '' },
  })
  if (!IsRework) return
  const newest = place % 5 === 2 ? unwell[place % unwell.length]! : NORMAL
  const sinceMidnight = Date.now() - startOfDay(Date.now())
  const age = place % 3 ? Math.min(sinceMidnight, 3 * HOUR) * chance.next() : DAY + 2 * HOUR
  for (let day = place === 2 ? 25 : 2; day >= 0; day--) {
    store.table(healthChecks).put({
      ...(day ? NORMAL : newest),
      DIID: sampleId(`${PRID} ${day}`),
      PRID,
      ProjectID,
      CreateTime: timeWithDashes(Date.now() - age - day * DAY),
    })
  }
}

function addStock(store: Store, ProjectID: string, workers: number): void {
  for (const day of [1, 2]) {
    const CheckDate = timeWithSlashes(Date.now() - day * DAY).slice(0, 10)
    const entries = materials.map(([name, , , stock], index) => {
      const [NeedQuantity, StockQuantity] = [
        [workers * 2, Math.round(workers * 3) / 10, 25, 8, 15][index]!,
        stock + day,
      ]
      return {
        AntiepidemicMaterialID: sampleId(`防疫物资 ${name}`),
        NeedQuantity,
        StockQuantity,
        LackQuantity: sumOfDecimals([NeedQuantity, -StockQuantity]),
      }
    })
    store.table(preventionStockCounts).put({ StockCountID: `${ProjectID} ${CheckDate}`, ProjectID, CheckDate, entries })
  }
}

function addAreas(store: Store, { project: { ProID: ProjectID }, builders, engineers }: Site): void {
  areas.forEach((ArealName, place) => {
    const AreaID = sampleId(`area ${ProjectID} ${ArealName}`)
    store.table(disinfectionAreas).put({ AreaID, ArealName, ProjectID })
    // Today only the first area was disinfected; yesterday all of them, the canteen twice.
    const times = [...(place ? [] : [0]), 1, ...(ArealName === '食堂' ? [1] : [])]
    times.forEach((day, ObjIndex) => {
      const time = day ? startOfDay(Date.now(), { days: -day }) + (8 + ObjIndex * 6) * HOUR : Date.now() - 60_000
      store.table(disinfections).put({
        DisinfectionID: sampleId(`${AreaID} ${day} ${ObjIndex}`),
        ProjectID,
        AreaID,
        CheckDate: timeWithSlashes(time).slice(0, 10),
        ObjIndex,
        CreaterName: (ObjIndex ? engineers : builders)[0]?.UserName ?? '',
        CreateTime: timeWithDashes(time),
        Remark: ObjIndex ? '' : '84消毒液1:100稀释后喷洒',
        Appendix: JSON.stringify(
          [1, 2, 3].slice(place % 3).map((number) => sitePhotoAddress('opening', 300 + place * 3 + number)),
        ),
      })
    })
  })
}

const WORKERS = 132

export function fill(store: Store): void {
  fillSettings(store)
  const chance = new Chance()
  sitesOf(store)
    .filter(({ builders }) => builders.length)
    .forEach((site, index) => {
      const count = index ? 30 : WORKERS
      for (let place = 0; place < count; place++) addWorker(store, site, place, chance)
      addStock(store, site.project.ProID, count)
      addAreas(store, site)
    })
}

export function fillMany(store: Store): void {
  const chance = new Chance()
  const [site] = sitesOf(store)
  for (let place = WORKERS; place < 20_000; place++) addWorker(store, site!, place, chance)
}
