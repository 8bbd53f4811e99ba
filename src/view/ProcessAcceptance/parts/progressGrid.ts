import { computed, ref, watch } from 'vue'
import { noteFailedTap } from '@/app/errorLog'
import { logFailure } from '@/app/failureLog'
import { useLoader } from '@/components/list'
import { ENUMS } from '@/config/enums'
import { whileWanted } from '@/native/waiting'
import {
  BY_FLOOR,
  BY_ROOM,
  GetBuilding,
  GetListProcessAcceptanceItem,
  GetProcessAcceptanceList,
  type GridRoom,
  isFree,
  leafItems,
  SiteStates,
  type SiteStatus,
  SynchronizeProcessAcceptanceSiteList,
} from '@/services/processAcceptance'
import { distinct, groupBy, momentOf } from '@/utils'

interface Place {
  BuildingID: string
  BuildingUnitID: string
  ProID: string
}

type Choose = (
  rooms: { label: string; room: GridRoom; isKnown: boolean }[],
) => Promise<{ room: GridRoom; isKnown: boolean } | null>

/** The floors of a building, or of one of its units, against the items that are accepted there. */
export function useProgressGrid({ BuildingID, BuildingUnitID: unit, ProID }: Place) {
  const grid = useLoader({
    silent: true,
    waiting: '',
    async load() {
      const { FloorList, RoomList } = await GetBuilding(BuildingID)
      const items = leafItems(await GetListProcessAcceptanceItem({ OrderBy: 'CreateTime asc' }))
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
        states: new SiteStates(states ?? ([] as SiteStatus[])),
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
  // What the user has chosen stays when the states are loaded again.
  watch(professions, (all, before) => {
    if (!before.length) chosen.value = all.map(({ id }) => id)
  })
  const columns = computed(() =>
    (grid.data?.items ?? [])
      .map((item, place) => ({ item, place }))
      .filter(({ item }) => chosen.value.includes(item.ProfessionID)),
  )

  /** All of them at once: a change of columns looks none up again. */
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
        const isKnown = !isFree(status)
        return { room, isKnown, label: room.RoomName + (isKnown ? `(${ENUMS.PROCESS_ACCEPTANCE[status]?.text})` : '') }
      }),
    )
    return answer?.isKnown ? answer.room : null
  }

  /** The newest acceptance behind a cell; null when there is none, or the user has chosen no room. */
  async function findAcceptance(row: number, column: number, choose: Choose): Promise<string | null> {
    const [floor, item, cell] = [grid.data!.floors[row]!, grid.data!.items[column]!, cells.value[row]![column]!]
    const { ProcessAcceptanceItemID } = item
    const type = Number(item.ProcessAcceptanceType)
    if (isFree(cell.status) || (type !== BY_FLOOR && type !== BY_ROOM)) return null
    const room = type === BY_ROOM ? await chooseRoom(floor.FloorID, ProcessAcceptanceItemID, choose) : undefined
    if (room === null) return null
    const site = { BuildingID, BuildingUnitID: cell.unit, FloorID: floor.FloorID, ...(room && { RoomID: room.RoomID }) }
    try {
      const found = await whileWanted(() =>
        GetProcessAcceptanceList({
          ProID: floor.ProjectID ?? ProID,
          ProcessAcceptanceItemID,
          SiteQueryList: [site],
        }),
      )
      if (!found) return null
      const [newest] = found.sort((one, other) => momentOf(other.UpdateTime) - momentOf(one.UpdateTime))
      if (!newest) throw new Error('no acceptance behind the cell')
      return newest.ProcessAcceptanceID
    } catch (error) {
      noteFailedTap(error)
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
