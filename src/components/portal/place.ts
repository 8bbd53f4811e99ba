import { inject, type InjectionKey, provide } from 'vue'
import { handedOver } from '@/components/handOver'

/** The project that a portal shows, as its opener left it. */
export interface PortalPlace {
  ProID?: string
  ProName?: string
  /** The key of the tab to begin with. */
  tabIndex?: number
  /** A view stands alone, as a page. */
  online?: boolean
  /** Of a view that stands alone and shows one building. */
  BuildingID?: string
  BuildingName?: string
}

const PLACE: InjectionKey<PortalPlace> = Symbol('portal')

const handedPlace = () => handedOver<PortalPlace>('areaPoint') ?? {}

/** For the frame of a portal: what another page leaves later is meant for others, also before a tab's code has come. */
export function providePlace(): PortalPlace {
  const place = handedPlace()
  provide(PLACE, place)
  return place
}

/** For the view of a tab, in its portal or as a page of its own. */
export const usePlace = (): PortalPlace => inject(PLACE, handedPlace, true)
