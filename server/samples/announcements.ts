import { type Project, projects, sampleId } from '../company/records'
import type { Store } from '../store/store'
import { HOUR, timeWithDashes } from '../times'
import { announcements } from '../work/announcements'

const notices: [project: string, name: string, content: string][] = [
  [
    '滨江澜庭',
    '本周六 14:00 塔吊检修，3#、4#楼停止吊装',
    '<p>本周六 <strong>14:00–17:00</strong> 进行塔吊月度检修，3#、4#楼停止一切吊装作业。</p><p>请各单位提前安排材料转运。</p>',
  ],
  [
    '滨江澜庭',
    '室外作业时间调整',
    '<p>即日起室外作业时间调整为：</p><ul><li>上午 7:30–11:30；</li><li>下午 13:00–17:30。</li></ul>',
  ],
  ['云栖华府', '地下室防水专项验收安排', '<p>周三 9:00 在 1#楼地下室入口集合，请监理、总包质量员参加。</p>'],
  ['锦城里', '雨季施工注意事项', '<p>基坑周边严禁堆载，每日两次巡查排水沟。</p>'],
]

export function fill(store: Store): void {
  notices.forEach(([project, AnnouncementName, Content], index) => {
    const { ProID: ProjectID } = projectNamed(store, project)
    store.table(announcements).put({
      AnnouncementID: sampleId(`announcement ${AnnouncementName}`),
      ProjectID,
      AnnouncementName,
      Content,
      CreateTime: timeWithDashes(Date.now() - (index + 2) * 20 * HOUR),
    })
  })
}

function projectNamed(store: Store, ProName: string): Readonly<Project> {
  const [project] = store.table(projects).where({ ProName })
  if (!project) throw new Error(`The sample company has no project ${ProName}`)
  return project
}
