import { type Ref, shallowRef } from 'vue'
import { type Loader, useLoader } from '@/components/list'
import type { ReportScope } from './scope'
import type { ReportTileFigure, ReportTileType } from './tiles'

export interface ReportTileWithFigures extends ReportTileType {
  figures: Loader<ReportTileFigure[]>
}

/** Loads the figures of each tile separately. A change of scope removes the old figures at once. */
export function useReportTileFigures(tiles: readonly ReportTileType[]) {
  const scope = shallowRef<ReportScope | null>(null)
  const figuresOf = (tile: ReportTileType) =>
    useLoader({
      query: () => scope.value,
      load: ({ id, isGroup }) => tile.load({ RegionOrgID: isGroup ? null : id }),
      failure: tile.failure,
    })
  const inTurn = [...tiles.filter(({ isLast }) => !isLast), ...tiles.filter(({ isLast }) => isLast)]
  const figures = new Map(inTurn.map((tile) => [tile, figuresOf(tile)]))

  /** Shows the figures of a scope, or reloads them if it is shown already. */
  function show(next: ReportScope) {
    const { id, name } = scope.value ?? {}
    if (next.id === id && next.name === name) figures.forEach((each) => each.reload())
    else scope.value = next
  }

  const shown: ReportTileWithFigures[] = tiles.map((tile) => ({ ...tile, figures: figures.get(tile)! }))
  return { scope: scope as Readonly<Ref<ReportScope | null>>, tiles: shown, show }
}
