import { cameras } from '../cameras/cameras'
import { projects, sampleId } from '../company/records'
import { settingParameters } from '../dictionaries/records'
import { sitePlanAddress } from '../drawings/plans'
import type { Store } from '../store/store'
import { timeWithDashes } from '../times'

const places = [
  '3#楼塔吊',
  '1#楼东侧施工电梯',
  '材料堆场',
  '钢筋加工区',
  '大门口',
  '基坑南侧',
  '生活区食堂',
  '6#楼屋面',
  '木工加工棚',
  '洗车台',
  '地下室坡道',
  '办公区',
]

/** The number of cameras on each site. Other sites have none. */
const counts: Record<string, number> = { 滨江澜庭: 12, 云栖华府: 3, 锦城里: 5 }

const OFF = 3
const UNMARKED = 4
const begin = new Date(2025, 10, 3, 9).getTime()

export function fill(store: Store): void {
  store.table(settingParameters).put({ ParameterID: sampleId('parameter AD'), Code: 'AD', Value: 'true' })
  for (const { ProID, ProName } of store.table(projects).all()) {
    places.slice(0, counts[ProName] ?? 0).forEach((Construction, index) =>
      store.table(cameras).put({
        VideoMonitorID: sampleId(`camera ${ProID} ${index}`),
        ProjectID: ProID,
        ProjectName: ProName,
        Construction,
        PrimaryCompanyShortName: index % 4 ? '砺石建设' : '',
        CameraID: sampleId(`device ${ProID} ${index}`).slice(0, 8).toUpperCase(),
        ConnectPort: '1',
        PicUrl: index === UNMARKED ? null : sitePlanAddress(2),
        DrawingAreaJson:
          index === UNMARKED ? null : JSON.stringify({ x: 12 + ((index * 29) % 76), y: 15 + ((index * 17) % 70) }),
        // Each camera is a minute older than the one before: lists show the newest first.
        CreateTime: timeWithDashes(begin - index * 60_000),
        isOff: index === OFF,
        views: [{ pan: index % 3, tilt: 1, zoom: 0, since: 0 }],
      }),
    )
  }
}
