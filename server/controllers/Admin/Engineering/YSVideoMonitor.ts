import type { CameraFilter, PtzCommand } from '../../../../src/services/cameras'
import { action, createPagedResult, throwRefusal, Reply, type SignedCall, State } from '../../../action'
import { type Camera, findCamerasOfOrganisation, moveCamera } from '../../../cameras/cameras'
import { videoServiceToken, cameraStreamAddress } from '../../../cameras/cloudVideo'
import { projectsOfOrganisation } from '../../../company/access'
import { filterRows, omitFields } from '../../../company/lists'

const watching = '800122'

function visibleCameras({ asker, store }: SignedCall): Readonly<Camera>[] {
  asker.requireRight(watching)
  return findCamerasOfOrganisation(store, asker.organisation)
}

const answerOf = (camera: Camera, { headers }: SignedCall) => ({
  ...omitFields(camera, 'isOff', 'views'),
  ConnectAddress: cameraStreamAddress(headers.host ?? 'localhost', camera),
})

export const GetAuthorityVideoProjectList = action((call) => {
  const places = new Set(visibleCameras(call).map(({ ProjectID }) => ProjectID))
  return projectsOfOrganisation(call.store, call.asker.organisation).filter(({ ProID }) => places.has(ProID))
})

export const YSToken = action(({ asker }) => {
  asker.requireRight(watching)
  return new Reply({ Msg: videoServiceToken })
})

export const GetPage = action<CameraFilter>((call) => {
  const { ProjectID, OrderBy } = call.content
  const found = filterRows(visibleCameras(call), { ProjectID, OrderBy })
  return createPagedResult(
    found.map((camera) => answerOf(camera, call)),
    call.page,
  )
})

export const Get = action<string>((call) => {
  const camera = visibleCameras(call).find(({ VideoMonitorID }) => VideoMonitorID === call.content)
  return camera ? answerOf(camera, call) : throwRefusal('摄像头不存在')
})

export const YSPtz = action<PtzCommand>((call) => {
  const { deviceSerial, channelNo, direction } = call.content
  const camera = visibleCameras(call).find(
    ({ CameraID, ConnectPort }) => CameraID === deviceSerial && ConnectPort === channelNo,
  )
  if (!camera || camera.isOff) throwRefusal('设备不在线', State.outsideError)
  moveCamera(call.store, camera, direction)
  return null
})
