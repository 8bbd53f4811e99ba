import { computed, ref } from 'vue'
import { shell } from '@shell'
import { warnIfOffline } from '@/app/online'
import { returnResultTo } from '@/components/chooser'
import { useRecordSending } from '@/components/form/sending'
import { useLeaveGuard } from '@/components/leaving'
import { waitForLoaderData, useLoader } from '@/components/list'
import type { PlanPlace } from '@/components/planMarks'
import { askToConfirmLoss } from '@/native/confirming'
import { NativeUI } from '@/native/ui'
import { createTapGuard, runUntilDismissed } from '@/native/waiting'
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
import { newSaveLocalTime } from '@/utils/saveTime'
import { findReportPointNumberMistake } from './newPoint'

/** A point on the drawing. A page that asks for a point receives an object of this type. */
export interface ReportPointMarker extends PlanPlace {
  Point: string
  /** Missing for a new point that the server doesn't have yet. */
  ReportPointID?: string
  buildingData: PointBuilding[]
}

/** Loads the points of a section. The user can add and delete points, or choose one. */
export function useReportPointEditor() {
  const { id: ContractRangeID, call, parent } = useQuery({ id: 'text', call: 'text', parent: 'text' })
  const ProjectID = currentProject()?.ProID ?? ''

  const buildings = useLoader({ load: () => BuildingList({ ProjectID, ContractRangeID }), silent: true })
  const saved = useLoader({
    load: async () =>
      (await ReportPointList2({ ContractRangeID })).map(
        ({ left, top, Point, ReportPointID, ReportPointBuildingList }): ReportPointMarker => ({
          left,
          top,
          Point,
          ReportPointID,
          buildingData: ReportPointBuildingList ?? [],
        }),
      ),
    silent: true,
    logLabel: '73',
  })
  const added = ref<ReportPointMarker[]>([])
  const markers = computed(() => [...(saved.data ?? []), ...added.value])

  const { busy, run, end, send, reloadOpenerOnLeave } = useRecordSending({
    logLabel: '162',
    done: () => returnResultTo(parent, call),
    leavesWithoutAsking: true,
  })
  useLeaveGuard({ hasWork: () => added.value.length > 0, isSending: () => busy.value })
  /**
   * The key of the added points. All attempts use it, since an earlier one may have arrived without a response. The key
   * from `send` would change when the user deletes another point in between.
   */
  const saveLocalTime = newSaveLocalTime()

  async function addAt({ left, top }: PlanPlace) {
    // Waits for the saved points: without them, two points could get the same number.
    if (
      !(await runUntilDismissed(
        async () => (await Promise.all([waitForLoaderData(saved), waitForLoaderData(buildings)]))[0],
      ))
    )
      return
    let Point = ''
    const check = (entry: string) => {
      const mistake = findReportPointNumberMistake((Point = entry), markers.value)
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

  /** Ignores the touch of a second finger, which may come before the dialog covers the drawing. */
  const once = createTapGuard()
  const place = async (spot: PlanPlace) => {
    // A point added while others are being sent would be lost when the page closes.
    if (!busy.value) await once(() => addAt(spot))
  }

  async function removeSaved(ReportPointID: string) {
    if (warnIfOffline()) return
    await run(
      async () => {
        await send(() => ReportPointDelete(ReportPointID))
        reloadOpenerOnLeave()
        saved.change((points) => points.filter((point) => point.ReportPointID !== ReportPointID))
        shell.toast('删除成功')
      },
      () => undefined,
      '110',
    )
  }

  async function remove(index: number) {
    const marker = markers.value[index]!
    // A new point that is being sent would reach the server in spite of the deletion.
    if (busy.value || !(await askToConfirmLoss('提示', '请确认是否删除该标记点', '删除'))) return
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

  return {
    markers,
    place,
    remove,
    submit,
    choose: (index: number) => returnResultTo(parent, call, markers.value[index]),
  }
}
