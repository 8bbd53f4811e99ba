import { type Ref, shallowRef } from 'vue'
import { type Loader, useLoader } from '@/components/list'
import type { Scope } from './scope'
import type { Line, Tile } from './tiles'

export interface TileFigures extends Tile {
  figures: Loader<Line[]>
}

/** Loads the figures of each tile separately. A change of scope removes the old figures at once. */
export function useFigures(tiles: readonly Tile[]) {
  const scope = shallowRef<Scope | null>(null)
  const figuresOf = (tile: Tile) =>
    useLoader({
      query: () => scope.value,
      load: ({ id, isGroup }) => tile.load({ RegionOrgID: isGroup ? null : id }),
      failure: tile.failure,
    })
  const inTurn = [...tiles.filter(({ isLast }) => !isLast), ...tiles.filter(({ isLast }) => isLast)]
  const figures = new Map(inTurn.map((tile) => [tile, figuresOf(tile)]))

  /** Shows the figures of a scope, or reloads them if it is shown already. */
  function show(next: Scope) {
    const { id, name } = scope.value ?? {}
    if (next.id === id && next.name === name) figures.forEach((each) => each.reload())
    else scope.value = next
  }

  const shown: TileFigures[] = tiles.map((tile) => ({ ...tile, figures: figures.get(tile)! }))
  return { scope: scope as Readonly<Ref<Scope | null>>, tiles: shown, show }
}
