import { Expansion } from '@/config/expansion'
import { REQUEST_URL } from '@/config/requestUrl'
import { Utils } from '@/utils'
import { keptGrant } from './grant'

export const PublicThumbEnum = {
  size_120: '120_120',
  size_200: '200_200',
  size_100: '100_100',
  size_80: '80_80',
  size_60: '60_60',
  size_40: '40_40',
  size_600: '600_200',
  size_400: '400_400',
} as const

export type ThumbSize = (typeof PublicThumbEnum)[keyof typeof PublicThumbEnum]

const PROCESS = 'x-oss-process'

const fileHost = () => (Expansion.AliOSS.open && keptGrant()?.response?.OssUrl) || REQUEST_URL.hosts.uploadHost

/** The whole web address of a file, as records hold it: some with a slash in front. */
export function fillSourceHost(address: string, base?: string): string {
  if (!address || address.startsWith('http')) return address
  return (base ?? fileHost()) + address.replace(/^\/+/, '')
}

const baseOf = (address: string) => [REQUEST_URL.hosts.uploadHost, fileHost()].find((base) => address.startsWith(base))

/**
 * It lies on somebody else's server: nobody makes thumbnails there, and a browser may keep its content from a page. The
 * address is compared as it is written, since what a browser reads in its place may be another one.
 */
export const isForeign = (address: string) => baseOf(address) === undefined

/** The address of one of the server's own files, as most records write it: without the host. */
export const withoutHost = (address: string) => address.slice(baseOf(address)?.length ?? 0)

/** A value may hold "=" and "+", as the name of a watermark does. */
const queryOf = (address: string): Record<string, string> =>
  Object.fromEntries(new URLSearchParams(address.split('?')[1]?.replaceAll('+', '%2B')))

const resizeStep = (size: string) => {
  const [width, height] = size.split('_')
  return `resize,m_lfit,w_${width},h_${height}`
}

/** The address of a small copy of the picture, which the object storage or the server makes. */
export function getPublicThumbnail(address: string, size: ThumbSize = PublicThumbEnum.size_100): string {
  if (!address) return address
  const whole = fillSourceHost(address)
  const { path, fullName, type } = Utils.decodePathFileInfo(whole)
  const query = queryOf(whole)
  if (!Expansion.AliOSS.open) return `${path}/${fullName}_${size}.${type}${Utils.encodeURLParam(query, true)}`
  const process = `${query[PROCESS] || 'image'}/${resizeStep(size)}`
  return `${path}/${fullName}${Utils.encodeURLParam({ ...query, [PROCESS]: process }, true)}`
}

/** The small picture of a record; empty where it has none. */
export const thumbnailOf = (address: string | null | undefined): string =>
  address ? getPublicThumbnail(fillSourceHost(address)) : ''

/** A picture of the server, as photo grids and viewers take it. */
export function pictureAt(address: string): { path: string; thumb: string } {
  const path = fillSourceHost(address)
  return { path, thumb: getPublicThumbnail(path) }
}
