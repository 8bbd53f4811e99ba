import { computed, ref } from 'vue'
import { shell } from '@shell'
import { tellOffline } from '@/app/online'
import { answerTo } from '@/components/chooser'
import { useSending } from '@/components/form/sending'
import { awaited, useLoader } from '@/components/list'
import type { PlanPlace } from '@/components/planMarks'
import { isLossConfirmed } from '@/native/confirming'
import { NativeUI } from '@/native/ui'
import { forOneTap, whileWanted } from '@/native/waiting'
import { useQuery } from '@/router/query'
import {
  BuildingList,
  type NewReportPoint,
  type PointBuilding,
  ReportPointCreate2,
  ReportPointDelete,
  ReportPointList2,
} from '@/services/imageProgress'
import { currentProject } from '@/services/projects'
import { newSaveTime } from '@/utils/saveTime'
import { mistakeIn } from './newPoint'

/** A point on the page, and as another page gets it. */
export interface PointMarker extends PlanPlace {
  Point: string
  /** One that the server doesn't have yet has none. */
  ReportPointID?: string
  buildingData: PointBuilding[]
}

/** The points of a section, to which others are added, and from which some go. */
export function usePointEditor() {
  const { id: ContractRangeID, call, parent } = useQuery({ id: 'text', call: 'text', parent: 'text' })
  const ProjectID = currentProject()?.ProID ?? ''

  const buildings = useLoader({ load: () => BuildingList({ ProjectID, ContractRangeID }), silent: true })
  const saved = useLoader({
    load: async () =>
      (await ReportPointList2({ ContractRangeID })).map(
        ({ left, top, Point, ReportPointID, ReportPointBuildingList }): PointMarker => ({
          left,
          top,
          Point,
          ReportPointID,
          buildingData: ReportPointBuildingList ?? [],
        }),
      ),
    silent: true,
    line: '73',
  })
  const added = ref<PointMarker[]>([])
  const markers = computed(() => [...(saved.data ?? []), ...added.value])

  const { busy, run, end, send, noteNews } = useSending({ line: '162', done: () => answerTo(parent, call), free: true })
  /** Of the added points. They may have arrived without an answer, whatever else the page sends until the next try. */
  const saveLocalTime = newSaveTime()

  async function addAt({ left, top }: PlanPlace) {
    // Without the saved points a number could be given twice.
    if (!(await whileWanted(async () => (await Promise.all([awaited(saved), awaited(buildings)]))[0]))) return
    let Point = ''
    const check = (entry: string) => {
      const mistake = mistakeIn((Point = entry), markers.value)
      if (mistake) shell.toast(mistake)
      return !mistake
    }
    const answer = await NativeUI.showInputModal(
      '添加上报点',
      'number',
      '请输入点位号',
      check,
      buildings.data ?? [],
      'BuildingName',
      '请选择楼栋',
    )
    if (answer) added.value.push({ left, top, Point, buildingData: answer.selectData })
  }

  /** A second finger may touch the drawing before the dialog covers it. */
  const once = forOneTap()
  const place = async (spot: PlanPlace) => {
    // A point that is added while others are on their way would go with the page.
    if (!busy.value) await once(() => addAt(spot))
  }

  async function removeSaved(ReportPointID: string) {
    if (tellOffline()) return
    await run(
      async () => {
        await send(() => ReportPointDelete(ReportPointID))
        noteNews()
        saved.change((points) => points.filter((point) => point.ReportPointID !== ReportPointID))
        shell.toast('删除成功')
      },
      () => undefined,
      '110',
    )
  }

  async function remove(index: number) {
    const marker = markers.value[index]!
    // One that is on its way would arrive all the same.
    if (busy.value || !(await isLossConfirmed('提示', '请确认是否删除该标记点', '删除'))) return
    if (marker.ReportPointID) await removeSaved(marker.ReportPointID)
    else added.value = added.value.filter((other) => other !== marker)
  }

  async function submit() {
    if (!markers.value.length) return shell.toast('至少添加一个上报点')
    if (!added.value.length) return shell.toast('请添加一个新的上报点')
    const points = added.value.map(({ left, top, Point, buildingData }): NewReportPoint => ({
      Point,
      ProjectID,
      ContractRangeID,
      PointAddress: JSON.stringify({ left, top }),
      ReportPointBuildingList: buildingData.map(({ BuildingID, BuildingName }) => ({ BuildingID, BuildingName })),
    }))
    await run(
      async () => {
        await send(() => ReportPointCreate2(points, { saveLocalTime }))
        end('sent', '提交成功')
      },
      () => undefined,
    )
  }

  return { markers, place, remove, submit, choose: (index: number) => answerTo(parent, call, markers.value[index]) }
}
