import { beforeEach, expect, it, vi } from 'vitest'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { ParameterSettingsExtList } from './dictionaries'

const post = vi.hoisted(() => vi.fn())
vi.mock('@/app/request', async (original) => ({ ...(await original<object>()), post }))

const [OFFLINE, WIFI] = [EventUtil.NETWORK.OFFLINE, EventUtil.NETWORK.WIFI]
const photoTypes = [{ ParameterExtName: '到货照片', IsMust: true }]
const refusal = { data: { State: 2, Msg: '没有权限' } }
const read = (ParameterID = 'photos') => ParameterSettingsExtList({ ParameterID })
const signInFor = (TopOrgID: string) => NativeUtil.storage('UserInfo', { ID: 'me', OrgModel: { TopOrgID } })

beforeEach(async () => {
  memoryPhone.reset()
  EventUtil.NETWORK.NOW = WIFI
  signInFor('group')
  post.mockReset().mockResolvedValueOnce({ PostContent: photoTypes })
  await read()
  post.mockRejectedValue(new Error('cut'))
})

it.each([
  ['without a network', OFFLINE],
  ['when the connection breaks', WIFI],
])('%s, a form gets the settings that the phone has read last', async (_, state) => {
  EventUtil.NETWORK.NOW = state
  expect(await read()).toEqual(photoTypes)
})

it('settings of another request or group are not used, nor any after a refusal', async () => {
  await expect(read('roles')).rejects.toThrow('cut')
  post.mockRejectedValueOnce(refusal)
  await expect(read()).rejects.toBe(refusal)
  signInFor('another group')
  await expect(read()).rejects.toThrow('cut')
})
