import { beforeEach, describe, expect, it } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { Expansion } from '@/config/expansion'
import { fillSourceHost, getPublicThumbnail, PublicThumbEnum } from './addresses'

const FILES = 'https://server.test/MORV.Api.File/'
const STORAGE = 'https://files.test/'

beforeEach(() => {
  memoryPhone.reset()
  memoryPhone.storage.set('AliOSS', JSON.stringify({ response: { OssUrl: STORAGE }, lastAuthPeriod: null }))
})

describe.each([
  [true, STORAGE],
  [false, FILES],
])('with object storage: %s', (open, host) => {
  beforeEach(() => {
    Expansion.AliOSS.open = open
  })

  it.each([
    ['', undefined, ''],
    ['http://other.test/a.jpg', 'https://courses.test/', 'http://other.test/a.jpg'],
    ['a.jpg', 'https://courses.test/', 'https://courses.test/a.jpg'],
    ['a.jpg', undefined, `${host}a.jpg`],
    ['/UploadFiles/a.jpg', undefined, `${host}UploadFiles/a.jpg`],
  ])('the address %j with the base %j is %j', (address, base, whole) => {
    expect(fillSourceHost(address, base)).toBe(whole)
  })
})

describe('a thumbnail', () => {
  const resized = (steps: string) => `?x-oss-process=${encodeURIComponent(steps)}`
  const WATERMARK = 'image/watermark,image_QUJD=,t_100,g_nw,x_0,y_0'

  it.each([
    ['UploadFiles/a.jpg', undefined, `${STORAGE}UploadFiles/a.jpg${resized('image/resize,m_lfit,w_100,h_100')}`],
    [
      `a.jpg?x-oss-process=${WATERMARK}`,
      PublicThumbEnum.size_600,
      `${STORAGE}a.jpg${resized(`${WATERMARK}/resize,m_lfit,w_600,h_200`)}`,
    ],
    ['a.jpg?v=1%2B2', undefined, `${STORAGE}a.jpg?v=1%2B2&${resized('image/resize,m_lfit,w_100,h_100').slice(1)}`],
    ['', undefined, ''],
  ])('of %j in the size %s has the address %s', (address, size, thumbnail) => {
    Expansion.AliOSS.open = true
    expect(getPublicThumbnail(address, size)).toBe(thumbnail)
  })

  it('is a separate file on the file server', () => {
    Expansion.AliOSS.open = false
    expect(getPublicThumbnail('UploadFiles/a.jpg?v=1')).toBe(`${FILES}UploadFiles/a.jpg_100_100.jpg?v=1`)
  })
})

it('uses the file server while the address of the storage is unknown', () => {
  Expansion.AliOSS.open = true
  memoryPhone.storage.clear()
  expect(fillSourceHost('a.jpg')).toBe(`${FILES}a.jpg`)
})
