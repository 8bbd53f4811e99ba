import { randomUUID } from 'node:crypto'
import { createCanvas } from '@napi-rs/canvas'
import type { HttpExchange } from '../http/handler'
import type { Store } from '../store/store'
import { type Camera, cameras, cameraViewAt } from './cameras'
import { livePlaylist, readCameraFilmPiece, readCameraFilmStart } from './live'
import { drawScene, FILM_SECONDS } from './scene'

export const cloudVideoPath = '/MORV.CloudVideo'

export const isCloudVideoPath = (path: string) => path.startsWith(`${cloudVideoPath}/`)

/** The token with which phones request snapshots. The video service knows no logins. */
export const videoServiceToken = `at.${randomUUID()}`

/** The address of a camera's live stream. It has no protocol, so that pages loaded over HTTPS can play it, too. */
export const cameraStreamAddress = (host: string, { CameraID, ConnectPort }: Camera) =>
  `//${host}${cloudVideoPath}/live/${CameraID}_${ConnectPort}`

const findCamera = (store: Store, CameraID: string, ConnectPort: string) =>
  store.table(cameras).where({ CameraID, ConnectPort, isOff: false })[0]

function capture(store: Store, { request, query }: HttpExchange) {
  if (query.get('accessToken') !== videoServiceToken) return { code: '10002', msg: 'accessToken过期或参数异常' }
  const camera = findCamera(store, query.get('deviceSerial') ?? '', query.get('channelNo') ?? '')
  if (!camera) return { code: '2007', msg: '设备不在线' }
  const { pan, tilt, zoom } = cameraViewAt(camera, Date.now())
  const picUrl = `//${request.headers.host}${cloudVideoPath}/capture/${pan}${tilt}${zoom}/${Date.now()}.jpg`
  return { code: '200', msg: '操作成功', data: { picUrl } }
}

function drawCapture(view: string, time: number): Buffer {
  const [pan, tilt, zoom] = Array.from(view, Number) as [number, number, number]
  const canvas = createCanvas(704, 396)
  drawScene(canvas.getContext('2d'), { pan, tilt, zoom }, (time / 1000) % FILM_SECONDS)
  return canvas.encodeSync('jpeg', 80)
}

type Answer = [type: string, content: string | Buffer]

/**
 * The content at an address of the video service. Null for unknown addresses, and for live streams of cameras that are
 * switched off.
 */
async function find(store: Store, exchange: HttpExchange): Promise<Answer | null> {
  const path = exchange.path.slice(cloudVideoPath.length)
  if (path === '/api/lapp/device/capture') return ['application/json', JSON.stringify(capture(store, exchange))]
  const [, view, time] = /^\/capture\/([0-2][01][01])\/(\d+)\.jpg$/.exec(path) ?? []
  if (view) return ['image/jpeg', drawCapture(view, Number(time))]
  const [, start] = /^\/film\/(hd|smooth)\.mp4$/.exec(path) ?? []
  if (start) return ['video/mp4', await readCameraFilmStart(start)]
  const [, quality, number, seen] = /^\/film\/(hd|smooth)\/(\d{1,10})\/([0-2][01][01])\.m4s$/.exec(path) ?? []
  if (quality) return ['video/mp4', await readCameraFilmPiece(quality, Number(number), seen!)]
  const [, serial, channel, hd] = /^\/live\/(\w+)_(\d+)(\.hd)?$/.exec(path) ?? []
  const camera = serial && findCamera(store, serial, channel!)
  return camera ? ['application/vnd.apple.mpegurl', livePlaylist(camera, hd ? 'hd' : 'smooth')] : null
}

/** Simulates the external video service, which provides snapshots and live streams of the cameras. */
export async function respondAsVideoService(store: Store, exchange: HttpExchange): Promise<void> {
  const { response } = exchange
  const found = await find(store, exchange)
  if (!found) return void response.writeHead(404).end()
  const [type, content] = found
  response.writeHead(200, { 'Content-Type': type, 'Cache-Control': 'no-store' }).end(content)
}
