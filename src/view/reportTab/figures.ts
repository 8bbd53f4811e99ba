import { type Ref, shallowRef } from 'vue'
import { type Loader, useLoader } from '@/components/list'
import type { Scope } from './scope'
import type { Line, Tile } from './tiles'

export interface TileFigures extends Tile {
  figures: Loader<Line[]>
}

/** Each tile asks for its own figures; those of another scope never stay in sight. */
export function useFigures(tiles: readonly Tile[]) {
  const scope = shallowRef<Scope | null>(null)
  const loaded: TileFigures[] = tiles.map((tile) => ({
    ...tile,
    figures: useLoader({
      query: () => scope.value,
      load: ({ id, isGroup }) => tile.load({ RegionOrgID: isGroup ? null : id }),
      failure: tile.failure,
    }),
  }))

  /** The same scope once more brings its newest figures. */
  function show(next: Scope | null) {
    const { id, name } = scope.value ?? {}
    if (next && next.id === id && next.name === name) loaded.forEach(({ figures }) => figures.reload())
    else scope.value = next
  }

  return { scope: scope as Readonly<Ref<Scope | null>>, tiles: loaded, show }
}
