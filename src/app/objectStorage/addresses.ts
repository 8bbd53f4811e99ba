import { Expansion } from '@/config/expansion'
import { REQUEST_URL } from '@/config/requestUrl'
import { Utils } from '@/utils'
import { readOssGrant } from './grant'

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

const fileHost = () => (Expansion.AliOSS.open && readOssGrant()?.response?.OssUrl) || REQUEST_URL.hosts.uploadHost

/** The full web address of a file whose relative address stands in a record. `base` replaces the usual file host. */
export function fillSourceHost(address: string, base?: string): string {
  if (!address || address.startsWith('http')) return address
  return (base ?? fileHost()) + address.replace(/^\/+/, '')
}

const baseOf = (address: string) => [REQUEST_URL.hosts.uploadHost, fileHost()].find((base) => address.startsWith(base))

/**
 * Whether a full web address leads to another server than ours. Its files have no thumbnails, and a browser may keep
 * their content from a page.
 */
export const isExternalAddress = (address: string) => baseOf(address) === undefined

/** Removes our server's host from a file's address: most records hold addresses without it. Others stay whole. */
export const withoutServerHost = (address: string) => address.slice(baseOf(address)?.length ?? 0)

/** Keeps "=" and "+" in the values: the name of a watermark may hold them. */
const queryOf = (address: string): Record<string, string> =>
  Object.fromEntries(new URLSearchParams(address.split('?')[1]?.replaceAll('+', '%2B')))

const resizeStep = (size: string) => {
  const [width, height] = size.split('_')
  return `resize,m_lfit,w_${width},h_${height}`
}

/** The address of a small copy of the picture, which the object storage or the file server makes. */
export function getPublicThumbnail(address: string, size: ThumbSize = PublicThumbEnum.size_100): string {
  if (!address) return address
  const whole = fillSourceHost(address)
  const { path, fullName, type } = Utils.decodePathFileInfo(whole)
  const query = queryOf(whole)
  if (!Expansion.AliOSS.open) return `${path}/${fullName}_${size}.${type}${Utils.encodeURLParam(query, true)}`
  const process = `${query[PROCESS] || 'image'}/${resizeStep(size)}`
  return `${path}/${fullName}${Utils.encodeURLParam({ ...query, [PROCESS]: process }, true)}`
}

/** The address of a picture's thumbnail; empty for a record without a picture. */
export const thumbnailAddressOf = (address: string | null | undefined): string =>
  address ? getPublicThumbnail(fillSourceHost(address)) : ''

/** The addresses of a picture and its thumbnail, in the form that photo grids and viewers expect. */
export function pictureWithThumbnail(address: string): { path: string; thumb: string } {
  const path = fillSourceHost(address)
  return { path, thumb: getPublicThumbnail(path) }
}
