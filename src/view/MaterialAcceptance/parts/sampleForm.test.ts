import { expect, it } from 'vitest'
import { buildSealingRequest } from './sampleForm'

type Sample = Parameters<typeof buildSealingRequest>[0]

const loaded = [
  { MaterialSealingImageID: '1', FileUrl: 'a' },
  { MaterialSealingImageID: '2', FileUrl: 'b' },
]

it.each<[name: string, kept: string[], added: string[], images: string[], cover: string]>([
  ['without its first photo', ['2'], ['c'], ['a gone', 'b', 'c'], 'b'],
  ['with nothing but new photos', [], ['c', 'd'], ['a gone', 'b gone', 'c', 'd'], 'c'],
  ['as it was', ['1', '2'], [], ['a', 'b'], 'a'],
])('a sample that is sent %s has its first remaining photo as cover', (_name, kept, added, images, cover) => {
  const pics = kept.map((MaterialSealingImageID) => ({ MaterialSealingImageID }))
  const request = buildSealingRequest({ Status: 1, ImgUrl: 'old' } as unknown as Sample, loaded, pics, added)
  expect(
    request.MaterialSealingImagesList.map(({ FileUrl, IsDeleted }) => `${FileUrl}${IsDeleted ? ' gone' : ''}`),
  ).toEqual(images)
  expect(request.MaterialSealing).toEqual({ Status: 3, ImgUrl: cover })
})
