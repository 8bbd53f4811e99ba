import { shell } from '@shell'
import { http, post } from '@/app/request'
import { action, type Page, paged } from '@/app/request/actions'
import { REQUEST_URL } from '@/config/requestUrl'
import { Utils } from '@/utils'
import { GetParameterList } from './parameters'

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

const cloudCameras = paged<Omit<CameraFilter, 'OrgType'>, CloudCameraRecord>('EngineeringYSVideoMonitorGetPage')
const streamCameras = paged<CameraFilter, StreamCameraRecord>('VideoMonitorGetPage')

export const EngineeringYSVideoMonitorYSToken = async () => (await post('EngineeringYSVideoMonitorYSToken')).Msg

export const EngineeringYSVideoMonitorGetPage = (ProjectID: string, page: Page) =>
  cloudCameras({ ProjectID, OrderBy: 'CreateTime desc' }, page)

export const EngineeringYSVideoMonitorGet = action<string, CloudCameraRecord | null>('EngineeringYSVideoMonitorGet')

export const VideoMonitorGetPage = (filter: Omit<CameraFilter, 'OrderBy'>, page: Page) =>
  streamCameras({ ...filter, OrderBy: 'CreateTime desc' }, page)

/** Which stream a live view begins with: the setting is a text, of which "true" alone means the sharp one. */
export async function prefersSharpStream(): Promise<boolean> {
  return (await GetParameterList({ Code: 'AD' }))?.[0]?.Value === 'true'
}

/** How the cloud video service counts the ways in which a camera turns. */
export const PTZ = {
  up: 0,
  down: 1,
  left: 2,
  right: 3,
  upLeft: 4,
  downLeft: 5,
  upRight: 6,
  downRight: 7,
  zoomIn: 8,
  zoomOut: 9,
} as const
export type PtzDirection = (typeof PTZ)[keyof typeof PTZ]

export interface PtzCommand {
  deviceSerial: string
  channelNo: string
  speed: number
  direction: PtzDirection
}

const turnCamera = action<PtzCommand>('EngineeringYSVideoMonitorYSPtz')

export const EngineeringYSVideoMonitorYSPtz = ({ CameraID, ConnectPort }: CloudCameraRecord, direction: PtzDirection) =>
  turnCamera({ deviceSerial: CameraID, channelNo: ConnectPort, speed: 1, direction })

const clockwise: PtzDirection[] = [
  PTZ.up,
  PTZ.upRight,
  PTZ.right,
  PTZ.downRight,
  PTZ.down,
  PTZ.downLeft,
  PTZ.left,
  PTZ.upLeft,
]

/** The way that is nearest to an angle in degrees, clockwise from up. */
export const directionAt = (angle: number): PtzDirection => clockwise[Math.round(angle / 45) & 7]!

const videoService = () => {
  const address = shell.settings.videoService ?? ''
  return /^https?:\/\//.test(address) ? address : REQUEST_URL.hosts.host + address
}

interface SnapshotAnswer {
  code: number | string
  data?: { picUrl?: string } | null
}

/** Asks the camera for a picture of now and answers its address; null when the camera can't be reached. */
export async function takeSnapshot(
  { CameraID, ConnectPort }: CloudCameraRecord,
  accessToken: string,
): Promise<string | null> {
  const query = Utils.encodeURLParam({ accessToken, deviceSerial: CameraID, channelNo: ConnectPort }, true)
  const { data } = await http.post<SnapshotAnswer | null>(
    `${videoService()}/api/lapp/device/capture${query}`,
    undefined,
    { outside: true },
  )
  return (Number(data?.code) === 200 && data?.data?.picUrl) || null
}
