import { shell } from '@shell'
import { http, post } from '@/app/request'
import { serverAction, type PagingFields, pagedAction } from '@/app/request/actions'
import { REQUEST_URL } from '@/config/requestUrl'
import { Utils } from '@/utils'
import { GetParameterList } from './parameters'

/** A camera that is connected through the cloud video service. */
export interface CloudCameraRecord {
  VideoMonitorID: string
  ProjectName: string
  PrimaryCompanyShortName: string | null
  /** Where the camera stands, in words. */
  Construction: string
  /** The camera's id in the cloud video service. */
  CameraID: string
  ConnectPort: string
  /** Address of the stream for slow networks. With ".hd" appended, the address of the sharp stream. */
  ConnectAddress: string
  /** Address of the drawing on which the camera is marked. */
  PicUrl: string | null
  /** The camera's position on the drawing, as JSON text of { x, y } in percent. */
  DrawingAreaJson: string | null
}

export type StreamCameraRecord = Pick<CloudCameraRecord, 'VideoMonitorID' | 'Construction' | 'ConnectAddress'>

export interface CameraFilter {
  ProjectID: string
  OrderBy: 'CreateTime desc'
  OrgType?: number
}

const cloudCameras = pagedAction<Omit<CameraFilter, 'OrgType'>, CloudCameraRecord>('EngineeringYSVideoMonitorGetPage')
const streamCameras = pagedAction<CameraFilter, StreamCameraRecord>('VideoMonitorGetPage')

export const EngineeringYSVideoMonitorYSToken = async () => (await post('EngineeringYSVideoMonitorYSToken')).Msg

export const EngineeringYSVideoMonitorGetPage = (ProjectID: string, page: PagingFields) =>
  cloudCameras({ ProjectID, OrderBy: 'CreateTime desc' }, page)

export const EngineeringYSVideoMonitorGet = serverAction<string, CloudCameraRecord | null>(
  'EngineeringYSVideoMonitorGet',
)

export const VideoMonitorGetPage = (filter: Omit<CameraFilter, 'OrderBy'>, page: PagingFields) =>
  streamCameras({ ...filter, OrderBy: 'CreateTime desc' }, page)

/** Whether a live view begins with the sharp stream. The setting on the server is a text; only "true" means yes. */
export async function prefersSharpStream(): Promise<boolean> {
  return (await GetParameterList({ Code: 'AD' }))?.[0]?.Value === 'true'
}

/** Numbers by which the cloud video service knows the movements of a camera. */
export const PTZ_DIRECTION = {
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
export type PtzDirection = (typeof PTZ_DIRECTION)[keyof typeof PTZ_DIRECTION]

export interface PtzCommand {
  deviceSerial: string
  channelNo: string
  speed: number
  direction: PtzDirection
}

const turnCamera = serverAction<PtzCommand>('EngineeringYSVideoMonitorYSPtz')

export const EngineeringYSVideoMonitorYSPtz = ({ CameraID, ConnectPort }: CloudCameraRecord, direction: PtzDirection) =>
  turnCamera({ deviceSerial: CameraID, channelNo: ConnectPort, speed: 1, direction })

const clockwise: PtzDirection[] = [
  PTZ_DIRECTION.up,
  PTZ_DIRECTION.upRight,
  PTZ_DIRECTION.right,
  PTZ_DIRECTION.downRight,
  PTZ_DIRECTION.down,
  PTZ_DIRECTION.downLeft,
  PTZ_DIRECTION.left,
  PTZ_DIRECTION.upLeft,
]

/** Returns the camera's direction that is closest to an angle in degrees, clockwise from up. */
export const ptzDirectionOfAngle = (angle: number): PtzDirection => clockwise[Math.round(angle / 45) & 7]!

interface SnapshotAnswer {
  code: number | string
  data?: { picUrl?: string } | null
}

/**
 * Takes a picture with the camera and returns its address; null if the camera can't be reached, or the settings name no
 * video service.
 */
export async function takeCameraSnapshot(
  { CameraID, ConnectPort }: CloudCameraRecord,
  accessToken: string,
): Promise<string | null> {
  const { videoService } = shell.settings
  if (!videoService) return null
  const service = videoService.startsWith('/') ? REQUEST_URL.hosts.host + videoService : videoService
  const query = Utils.encodeURLParam({ accessToken, deviceSerial: CameraID, channelNo: ConnectPort }, true)
  const { data } = await http.post<SnapshotAnswer | null>(`${service}/api/lapp/device/capture${query}`, undefined, {
    outside: true,
  })
  return (Number(data?.code) === 200 && data?.data?.picUrl) || null
}
