import axios from 'axios'
import { shell } from '@shell'
import { type PagedResult, post } from '@/app/request'
import { REQUEST_URL } from '@/config/requestUrl'
import type { Parameter } from './baseData/records'

/** A camera that the outside cloud video service connects. */
export interface CloudCameraRecord {
  VideoMonitorID: string
  ProjectName: string
  PrimaryCompanyShortName: string | null
  /** The camera's place. */
  Construction: string
  /** What the cloud video service knows it by. */
  CameraID: string
  ConnectPort: string
  /** The stream for slow networks; with ".hd" behind it, the sharp one. */
  ConnectAddress: string
  /** The drawing on which it is marked. */
  PicUrl: string | null
  /** The text of its place there, { x, y } in percent. */
  DrawingAreaJson: string | null
}

export type StreamCameraRecord = Pick<CloudCameraRecord, 'VideoMonitorID' | 'Construction' | 'ConnectAddress'>

export interface CameraFilter {
  ProjectID: string
  OrderBy: 'CreateTime desc'
  OrgType?: number
}

interface PageWish { PageNumber: number; PageSize: number }

export const EngineeringYSVideoMonitorYSToken = async () => (await post('EngineeringYSVideoMonitorYSToken')).Msg

export const EngineeringYSVideoMonitorGetPage = async (ProjectID: string, page: PageWish) =>
  (await post<PagedResult<CloudCameraRecord>>('EngineeringYSVideoMonitorGetPage', {
    PostContent: { ProjectID, OrderBy: 'CreateTime desc' } satisfies CameraFilter, ...page,
  })).PostContent

export const EngineeringYSVideoMonitorGet = async (id: string) =>
  (await post<CloudCameraRecord>('EngineeringYSVideoMonitorGet', { PostContent: id })).PostContent

export const VideoMonitorGetPage = async (filter: Omit<CameraFilter, 'OrderBy'>, page: PageWish) =>
  (await post<PagedResult<StreamCameraRecord>>('VideoMonitorGetPage', {
    PostContent: { ...filter, OrderBy: 'CreateTime desc' } satisfies CameraFilter, ...page,
  })).PostContent

/** Which stream a live view begins with. */
export async function prefersSharpStream(): Promise<boolean> {
  const rows = (await post<Parameter[] | null>('GetParameterList', { PostContent: { Code: 'AD' } })).PostContent
  return rows?.[0]?.Value === 'true'
}

/** How the cloud video service counts the ways in which a camera turns. */
export const PTZ = {
  up: 0, down: 1, left: 2, right: 3, upLeft: 4, downLeft: 5, upRight: 6, downRight: 7, zoomIn: 8, zoomOut: 9,
} as const
export type PtzDirection = (typeof PTZ)[keyof typeof PTZ]

export interface PtzCommand {
  deviceSerial: string
  channelNo: string
  speed: number
  direction: PtzDirection
}

export const EngineeringYSVideoMonitorYSPtz = (
  { CameraID, ConnectPort }: CloudCameraRecord, direction: PtzDirection,
) => post('EngineeringYSVideoMonitorYSPtz', {
  PostContent: { deviceSerial: CameraID, channelNo: ConnectPort, speed: 1, direction } satisfies PtzCommand,
})

const clockwise: PtzDirection[] =
  [PTZ.up, PTZ.upRight, PTZ.right, PTZ.downRight, PTZ.down, PTZ.downLeft, PTZ.left, PTZ.upLeft]

/** The way that is nearest to an angle in degrees, clockwise from up. */
export const directionAt = (angle: number): PtzDirection => clockwise[Math.round(angle / 45) & 7]!

/** Longer than a camera takes that can be reached. */
const SNAPSHOT_WITHIN = 30_000

const videoService = () => {
  const address = shell.settings.videoService ?? ''
  return /^https?:\/\//.test(address) ? address : REQUEST_URL.hosts.host + address
}

interface SnapshotAnswer { code: number | string; data?: { picUrl?: string } | null }

/** Asks the camera for a picture of now and answers its address; null when the camera can't be reached. */
export async function takeSnapshot(
  { CameraID, ConnectPort }: CloudCameraRecord, accessToken: string,
): Promise<string | null> {
  // The outside service has answers of its own kind, which the application's client would take for refusals.
  const { data } = await axios.post<SnapshotAnswer | null>(`${videoService()}/api/lapp/device/capture`, undefined, {
    params: { accessToken, deviceSerial: CameraID, channelNo: ConnectPort }, timeout: SNAPSHOT_WITHIN,
  })
  return (Number(data?.code) === 200 && data?.data?.picUrl) || null
}
