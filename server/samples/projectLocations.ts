import { type Project, projects, sampleId, sections } from '../company/records'
import { settingParameters } from '../dictionaries/records'
import type { Store } from '../store/store'
import { projectLocations } from '../work/projectLocations'

const places: Record<string, [city: string, longitude: number, latitude: number]> = {
  滨江澜庭: ['杭州市', 120.2103, 30.2084],
  云栖华府: ['杭州市', 120.0861, 30.1722],
  湖畔中心: ['苏州市', 120.7028, 31.3175],
  锦城里: ['成都市', 104.0721, 30.5987],
  山语江湾: ['成都市', 104.0804, 30.6013],
  北辰雅苑: ['北京市', 116.4174, 40.0216],
}

const colors = ['#2a9df0', '#2aa566', '#e08a12']
const stages = ['基础施工', '主体施工', '装饰装修', '竣工交付']

/** The corners of a building plot, in degrees from its middle. */
const plot = [
  [-13, -8],
  [12, -9],
  [14, 3],
  [5, 9],
  [-12, 7],
].map(([x, y]) => [x! / 10_000, y! / 10_000] as const)

export function fill(store: Store): void {
  store.table(settingParameters).put({
    ParameterID: 'dd4dcbd3-bcc8-467b-919c-7886b2be6759',
    Code: 'S',
    Value: JSON.stringify(stages.map((stage, index) => ({ id: String(index + 1), stage }))),
  })
  for (const project of store.table(projects).all()) addAreas(store, project)
}

/** Adds an area on the map for each section of a project, side by side. */
function addAreas(store: Store, { ProID, ProName, ParentProID, ParentProName }: Project): void {
  const [CityName, longitude, latitude] = places[ProName] ?? []
  if (!CityName) return
  store
    .table(sections)
    .where({ ProID })
    .forEach(({ PrimaryContractRangeName }, index) => {
      const middle = [longitude! + index * 0.003, latitude!] as const
      store.table(projectLocations).put({
        ProjectLocationID: sampleId(`location ${ProID} ${index}`),
        ProID,
        ProName,
        ParentProID,
        ParentProName,
        CityName,
        LocationJson: JSON.stringify({
          points: plot.map(([x, y]) => ({ x: middle[0] + x, y: middle[1] + y })),
          bgColor: colors[index % colors.length],
          text: `${ProName}${PrimaryContractRangeName}`,
          position: middle,
        }),
      })
    })
}
