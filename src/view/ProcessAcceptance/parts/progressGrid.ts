import { computed, ref, watch } from 'vue'
import { showAndLogFailure } from '@/app/errorLog'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { useLoader } from '@/components/list'
import { ENUMS } from '@/config/enums'
import { runUntilDismissed } from '@/native/waiting'
import { readFromServerOrPhone } from '@/services/lastAnswers'
import {
  ACCEPTANCE_TYPE_BY_FLOOR,
  ACCEPTANCE_TYPE_BY_ROOM,
  GetBuilding,
  GetListProcessAcceptanceItem,
  findAcceptanceIdInDrafts,
  GetProcessAcceptanceList,
  type AcceptanceGridRoom,
  isPlaceFreeForAcceptance,
  leafProcessItems,
  AcceptanceSiteStates,
  type AcceptanceSiteStatus,
  SynchronizeProcessAcceptanceSiteList,
} from '@/services/processAcceptance'
import { distinct, groupBy, recordTimeInMs } from '@/utils'

interface Place {
  BuildingID: string
  BuildingUnitID: string
  ProID: string
}

type Choose = (
  rooms: { label: string; room: AcceptanceGridRoom; isKnown: boolean }[],
) => Promise<{ room: AcceptanceGridRoom; isKnown: boolean } | null>

/** The grid of a building or unit: each row is a floor, each column an item, each cell the status of its acceptance. */
export function useAcceptanceProgressGrid({ BuildingID, BuildingUnitID: unit, ProID }: Place) {
  const grid = useLoader({
    silent: true,
    waiting: '',
    reloadOn: [EventUtil.ENUMS.REFRESH_LIST],
    async load() {
      const { FloorList, RoomList } = await GetBuilding(BuildingID)
      const items = leafProcessItems(await GetListProcessAcceptanceItem({ OrderBy: 'CreateTime asc' }))
      const states = await SynchronizeProcessAcceptanceSiteList({
        ProjectGuidList: [ProID],
        BuildingID,
        LastUpdateTime: null,
      }).then((rows) => rows ?? [], logFailure)
      const rooms = states ? RoomList.filter(({ BuildingUnitID }) => BuildingUnitID === unit) : []
      return {
        floors: [...FloorList].sort((one, other) => other.ObjIndex - one.ObjIndex),
        items,
        rooms: groupBy(rooms, ({ FloorID }) => FloorID),
        states: new AcceptanceSiteStates(states ?? ([] as AcceptanceSiteStatus[])),
        hasStates: Boolean(states),
      }
    },
  })

  const professions = computed(() =>
    distinct(grid.data?.items ?? [], 'ProfessionID').map(({ ProfessionID: id, ProfessionName: name }) => ({
      id,
      name,
    })),
  )
  const chosen = ref<string[]>([])
  // Selects all professions at first. A reload keeps the user's selection.
  watch(professions, (all, before) => {
    if (!before.length) chosen.value = all.map(({ id }) => id)
  })
  const columns = computed(() =>
    (grid.data?.items ?? [])
      .map((item, place) => ({ item, place }))
      .filter(({ item }) => chosen.value.includes(item.ProfessionID)),
  )

  /** Calculates the cells of all columns once, so that selecting other columns is fast. */
  const cells = computed(
    () =>
      grid.data?.floors.map(({ FloorID }) =>
        grid.data!.items.map((item) =>
          grid.data!.states.ofCell(item, FloorID, { unit, rooms: grid.data!.rooms.get(FloorID)?.length ?? 0 }),
        ),
      ) ?? [],
  )

  async function chooseRoom(FloorID: string, itemId: string, choose: Choose) {
    const answer = await choose(
      (grid.data!.rooms.get(FloorID) ?? []).map((room) => {
        const status = grid.data!.states.ofRoom(itemId, room.RoomID)
        const isKnown = !isPlaceFreeForAcceptance(status)
        return { room, isKnown, label: room.RoomName + (isKnown ? `(${ENUMS.PROCESS_ACCEPTANCE[status]?.text})` : '') }
      }),
    )
    return answer?.isKnown ? answer.room : null
  }

  /**
   * Returns the id of the newest acceptance for a cell, after asking for a room if needed; null if there is none. Shows
   * a failure itself.
   */
  async function findAcceptance(row: number, column: number, choose: Choose): Promise<string | null> {
    const [floor, item, cell] = [grid.data!.floors[row]!, grid.data!.items[column]!, cells.value[row]![column]!]
    const { ProcessAcceptanceItemID } = item
    const type = Number(item.ProcessAcceptanceType)
    if (
      isPlaceFreeForAcceptance(cell.status) ||
      (type !== ACCEPTANCE_TYPE_BY_FLOOR && type !== ACCEPTANCE_TYPE_BY_ROOM)
    )
      return null
    const room =
      type === ACCEPTANCE_TYPE_BY_ROOM ? await chooseRoom(floor.FloorID, ProcessAcceptanceItemID, choose) : undefined
    if (room === null) return null
    const site = { BuildingID, BuildingUnitID: cell.unit, FloorID: floor.FloorID, ...(room && { RoomID: room.RoomID }) }
    try {
      const findNewest = async () => {
        const found = await GetProcessAcceptanceList({
          ProID: floor.ProjectID ?? ProID,
          ProcessAcceptanceItemID,
          SiteQueryList: [site],
        })
        const [newest] = found.sort((one, other) => recordTimeInMs(other.UpdateTime) - recordTimeInMs(one.UpdateTime))
        if (!newest) throw new Error('no acceptance behind the cell')
        return newest.ProcessAcceptanceID
      }
      return await runUntilDismissed(() =>
        readFromServerOrPhone(findNewest, () => findAcceptanceIdInDrafts(ProcessAcceptanceItemID, site)),
      )
    } catch (error) {
      showAndLogFailure(error)
      return null
    }
  }

  return {
    grid,
    professions,
    chosen,
    columns,
    statusOf: (row: number, column: number) => cells.value[row]![column]!.status,
    findAcceptance,
  }
}
