import { inject, type InjectionKey, provide } from 'vue'
import { readHandedOverRecord } from '@/components/handOver'

/** The project that a portal shows, as set by the page that opened it. */
export interface PortalProject {
  ProID?: string
  ProName?: string
  /** The key of the tab that is shown first. */
  tabIndex?: number
  /** True if the view is opened as a page of its own, not as a tab. */
  online?: boolean
  /** The building, if a view is opened as a page about one building. */
  BuildingID?: string
  BuildingName?: string
}

const PLACE: InjectionKey<PortalProject> = Symbol('portal')

const handedPlace = () => readHandedOverRecord<PortalProject>('areaPoint') ?? {}

/**
 * Reads the project once for all tabs of a portal. Otherwise a tab whose code loads late could get the project of a
 * portal that was opened since.
 */
export function providePortalProject(): PortalProject {
  const place = handedPlace()
  provide(PLACE, place)
  return place
}

/** The project for the view of a tab, whether it is shown in a portal or as a page of its own. */
export const usePortalProject = (): PortalProject => inject(PLACE, handedPlace, true)
