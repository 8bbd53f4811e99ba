import type { CloudCameraRecord, PtzDirection } from '../../src/services/cameras'
import { projectsOfOrganisation } from '../company/access'
import type { Organisation } from '../company/records'
import type { Store } from '../store/store'
import { defineTable } from '../store/table'
import { type CameraView, maxCameraView } from './scene'

export interface Camera extends Omit<CloudCameraRecord, 'ConnectAddress'> {
  ProjectID: string
  CreateTime: string
  /** The camera has no power. */
  isOff: boolean
  /** The last directions in which the camera has looked, newest last. `since`: when it turned there, in ms. */
  views: (CameraView & { since: number })[]
}

export const cameras = defineTable<Camera>('cloudCamera', 'VideoMonitorID', { project: 'ProjectID' })

/** Number of views that are kept. The live stream lags behind, but by fewer movements than this. */
const KEPT_VIEWS = 20

/**
 * The movement for each direction code of the video service: up, down, left, right, the four diagonals, zoom in, zoom
 * out.
 */
const steps: Record<PtzDirection, [pan: number, tilt: number, zoom: number]> = {
  0: [0, -1, 0],
  1: [0, 1, 0],
  2: [-1, 0, 0],
  3: [1, 0, 0],
  4: [-1, -1, 0],
  5: [-1, 1, 0],
  6: [1, -1, 0],
  7: [1, 1, 0],
  8: [0, 0, 1],
  9: [0, 0, -1],
}

const within = (step: number, last: number) => Math.min(last, Math.max(0, step))

export const cameraViewAt = ({ views }: Camera, time: number): CameraView =>
  views.findLast(({ since }) => since <= time) ?? views[0]!

export function moveCamera(store: Store, camera: Camera, direction: PtzDirection): void {
  const [pan, tilt, zoom] = steps[direction]
  const now = cameraViewAt(camera, Date.now())
  const next = {
    pan: within(now.pan + pan, maxCameraView.pan),
    tilt: within(now.tilt + tilt, maxCameraView.tilt),
    zoom: within(now.zoom + zoom, maxCameraView.zoom),
    since: Date.now(),
  }
  store.table(cameras).update(camera.VideoMonitorID, { views: [...camera.views, next].slice(-KEPT_VIEWS) })
}

/** The cameras of all projects on which an organisation works. */
export function findCamerasOfOrganisation(store: Store, organisation: Organisation): Readonly<Camera>[] {
  const places = new Set(projectsOfOrganisation(store, organisation).map(({ ProID }) => ProID))
  return store
    .table(cameras)
    .all()
    .filter(({ ProjectID }) => places.has(ProjectID))
}
