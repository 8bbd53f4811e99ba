import { accounts, type Project, projects, sampleId } from '../company/records'
import type { Store } from '../store/store'
import { dashTime } from '../times'
import { announcements } from '../work/announcements'
import { handOn, type Step } from '../work/tasks'

const HOUR = 60 * 60 * 1000

const notices: [project: string, name: string, content: string][] = [
  ['滨江澜庭', '本周六 14:00 塔吊检修，3#、4#楼停止吊装',
    '<p>本周六 <strong>14:00–17:00</strong> 进行塔吊月度检修，3#、4#楼停止一切吊装作业。</p><p>请各单位提前安排材料转运。</p>'],
  ['滨江澜庭', '高温期间作业时间调整',
    '<p>即日起室外作业时间调整为：</p><ul><li>上午 5:30–10:30</li><li>下午 15:30–19:00</li></ul>'],
  ['云栖华府', '地下室防水专项验收安排', '<p>周三 9:00 在 1#楼地下室入口集合，请监理、总包质量员参加。</p>'],
  ['锦城里', '雨季施工注意事项', '<p>基坑周边严禁堆载，每日两次巡查排水沟。</p>'],
]

/** [module, message code, what happened, what it is about, the mobile numbers of those who are next] */
type Work = [module: Step['module'], code: number, title: string, text: string, next: string[]]

/** Stand for the records of areas that keep none of their own yet: such an area takes its lines out when it comes. */
const works: Work[] = [
  [2, 5, '工序待验收', '5#楼 6层 剪力墙钢筋绑扎', ['13800000001', '13800000002']],
  [2, 5, '工序待验收', '6#楼 3层 卫生间防水第二遍', ['13800000002']],
  [3, 10, '材料已进场，请验收', 'HRB400E 螺纹钢 Φ16，32 吨', ['13800000001', '13800000002']],
  [21, 53, '进度节点即将到期', '4#楼 主体结构封顶，计划 3 天后完成', ['13800000001', '13800000003']],
  [20, 26, '基坑监测数据待确认', '东侧支护桩顶水平位移累计 18.4 mm', ['13800000005']],
  [18, 19, '设计巡检问题待处理', '样板房 玄关柜与开关面板冲突', ['13800000005', '13800000006']],
]

export function fill(store: Store): void {
  notices.forEach(([project, AnnouncementName, Content], index) => {
    const { ProID: ProjectID } = projectNamed(store, project)
    store.table(announcements).put({
      AnnouncementID: sampleId(`announcement ${AnnouncementName}`), ProjectID, AnnouncementName, Content,
      CreateTime: dashTime(Date.now() - (index + 2) * 20 * HOUR),
    })
  })
  const place = projectNamed(store, '滨江澜庭')
  works.forEach(([module, code, title, text, mobiles], index) => {
    const next = mobiles.flatMap(Mobile => store.table(accounts).where({ Mobile }).map(({ ID }) => ID))
    const time = Date.now() - (index + 1) * 3 * HOUR
    handOn(store, { module, record: sampleId(`work ${text}`), place, next, title, text, code, time })
  })
}

function projectNamed(store: Store, ProName: string): Readonly<Project> {
  const [project] = store.table(projects).where({ ProName })
  if (!project) throw new Error(`The sample company has no project ${ProName}`)
  return project
}
