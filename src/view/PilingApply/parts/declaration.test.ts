import { beforeEach, expect, it, vi } from 'vitest'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { NoFileInResponse, UploadRefusal } from '@/app/objectStorage/failure'
import { type DocumentValues, emptyDocumentValues } from '@/components/approval/values'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import type { PilingApplyModel } from '@/services/pilingApply'
import { preparePileDeclarationBody, type PileDeclarationPhoto, uploadPileDeclarationPhotos } from './body'
import { canRevokePileDeclaration } from './declaration'
import { groupDeclaredPiles, type PileGroup } from './groups'
import type { PileAcceptancePhoto } from './pile'
import { addPilePhotos, useDeclaredPiles } from './piles'

const { sendPhotos, readPiles } = vi.hoisted(() => ({ sendPhotos: vi.fn(), readPiles: vi.fn() }))
vi.mock('@/sync/photos', () => ({ sendPhotos }))
vi.mock('@/services/pilingApply', async (original) => ({
  ...(await original<object>()),
  GetPilingApplyCurrentResponse: readPiles,
}))

beforeEach(() => {
  memoryPhone.reset()
  sendPhotos.mockReset()
})

const pile = (id: string, PilingTypeID: string, PilingRadiusID: string) => ({
  PilingAcceptanceID: id,
  PilingTypeID,
  PilingTypeName: `type ${PilingTypeID}`,
  PilingRadiusID,
  PilingRadiusName: `Φ${PilingRadiusID}`,
  ApplyTime: '2026/12/03 09:10:11',
})
const value = (PilingAcceptanceID: string, id: string | null, ParameterExtValue: string | number | null) => ({
  PilingAcceptanceID,
  ParameterExtID: id,
  ParameterExtName: id && `field ${id}`,
  ParameterExtValue,
  ItemName: '',
  PilingApplyDetailID: null,
})

const response = {
  PilingAcceptanceList: [
    pile('a', 'x', 'r2'),
    pile('b', '10', 'r1'),
    pile('c', '9', 'r3'),
    pile('d', 'x', 'r2'),
    pile('e', '010', 'r1'),
    pile('f', 'x', '7'),
  ],
  PilingApplyDetailList: [value('a', 'f1', '17.5'), value('a', 'f2', 3), value('c', null, null)],
  PilingApplyItemList: [{ ParameterExtID: 'r2', ImgCount: 60, PilingApplyItemID: 'count' }],
} as unknown as Parameters<typeof groupDeclaredPiles>[0]

it('piles are grouped by type and diameter, groups with numeric ids first, with their values and counts', () => {
  const groups = groupDeclaredPiles(response)
  expect(
    groups.map(({ PilingTypeID, PilingRadiusID, ImgCount, list }) => [
      PilingTypeID,
      PilingRadiusID,
      ImgCount,
      ...list.map((each) => each.PilingAcceptanceID),
    ]),
  ).toEqual([
    ['9', 'r3', null, 'c'],
    ['10', 'r1', null, 'b'],
    ['x', '7', null, 'f'],
    ['x', 'r2', 60, 'a', 'd'],
    ['010', 'r1', null, 'e'],
  ])
  expect(groups[3]!.list).toMatchObject([
    { ApplyTime: '2026-12-03', extendObj: { f1: { name: 'field f1', value: '17.5' }, f2: { value: 3 } } },
    { extendObj: null },
  ])
  expect(groups[0]!.list[0]!.extendObj).toEqual({})
})

it('a pile that is removed and added again has only the values with which it was loaded', () => {
  const [group] = groupDeclaredPiles(response).slice(3) as [PileGroup]
  group.list[1]!.extendObj = { f1: { name: '', value: '9' } }
  expect(group.allSubList.map(({ extendObj }) => extendObj?.f1?.value)).toEqual(['17.5', undefined])
})

const declaration = (more: Partial<DocumentValues<PilingApplyModel>> = {}) => ({
  ...emptyDocumentValues({
    IncContractID: 'C',
    ContractName: 'contract',
    JobStartDate: '2026-12-01',
    JobEndDate: '2026-12-03',
    ApplyTime: '2026-12-04 08:00:00',
    HeadImgUrl: 'old.jpg',
  } as PilingApplyModel),
  ...more,
})

it('a declaration sends a row for each value, an empty row for a pile without fields, and the counts that are set', async () => {
  const groups = groupDeclaredPiles(response)
  groups[0]!.ImgCount = ''
  const body = await preparePileDeclarationBody(declaration(), groups, 2)
  expect(
    body.PilingApplyDetailList.map((row) => [row.PilingAcceptanceID, row.ParameterExtID, row.ParameterExtValue]),
  ).toEqual([
    ['c', null, null],
    ['a', 'f1', '17.5'],
    ['a', 'f2', 3],
  ])
  expect(body.PilingApplyItemList).toEqual([
    {
      ItemName: 'type x',
      ImgCount: 60,
      IncContractID: 'C',
      ContractName: 'contract',
      ParameterExtName: 'Φr2',
      ParameterExtID: 'r2',
    },
  ])
  expect(body.PilingApplyModel).toMatchObject({
    JobStartDate: '2026-12-01 00:00:00',
    JobEndDate: '2026-12-03 23:59:59',
    ApplyTime: '2026/12/04 08:00:00',
    Status: 2,
    HeadImgUrl: 'old.jpg',
  })
})

it.each([
  ['all piles and some more keep what was filled in', 'abcd', 'a b c d', ['17.5', '80'], 0],
  ['piles without values, and a count that the server has, are left out unasked', 'ac', 'a c', ['17.5', '80'], 0],
  ['the user keeps a pile with values that would be left out', 'bcd', 'a c d f', ['17.5', '80'], 1],
  ['the user keeps a typed count whose diameter would be left out', 'adf', 'a c d f', ['17.5', '80'], 1],
])('when the piles are gathered again, %s', async (_, ids, shown, kept, questions) => {
  const ask = vi.spyOn(NativeUI, 'showDialog').mockClear().mockResolvedValue(0)
  const values = declaration()
  const piles = useDeclaredPiles(values)
  const only = (ids: string) => response.PilingAcceptanceList!.filter((each) => ids.includes(each.PilingAcceptanceID))
  const PilingApplyItemList = [{ ParameterExtID: '7', ImgCount: 5 }] as typeof response.PilingApplyItemList
  piles.groups.value = groupDeclaredPiles({ ...response, PilingAcceptanceList: only('acdf'), PilingApplyItemList })
  const groupOf = (id: string) => piles.groups.value.find(({ PilingRadiusID }) => PilingRadiusID === id)!
  vi.spyOn(NativeUI, 'showInput').mockResolvedValueOnce('80')
  await piles.setCount(groupOf('r3'))
  readPiles.mockResolvedValueOnce({
    PilingAcceptanceList: only(ids),
    PilingApplyDetailList: [],
    PilingApplyItemList: [],
  })
  await piles.gather()
  const list = piles.groups.value.flatMap((group) => group.list.map((pile) => pile.PilingAcceptanceID))
  expect(list.sort().join(' ')).toBe(shown)
  expect([groupOf('r2').list[0]!.extendObj?.f1?.value, groupOf('r3').ImgCount]).toEqual(kept)
  expect(ask).toHaveBeenCalledTimes(questions)
})

it('photos of a pile that the declaration already has are not added again', () => {
  const imgs = ['1', '2', '3'].map(
    (id) =>
      ({
        PilingAcceptanceID: 'a',
        PilingAcceptanceImgID: id,
        PicUrl: `${id}.jpg`,
        thumb: '',
        target: `https://site/${id}.jpg`,
      }) as PileAcceptancePhoto,
  )
  const photos: PileDeclarationPhoto[] = [{ ID: 'stored', target: '2.jpg' }]
  addPilePhotos(photos, imgs.slice(0, 2))
  addPilePhotos(photos, imgs)
  expect(photos.map(({ target }) => target)).toEqual(['2.jpg', '1.jpg', '3.jpg'])
})

it('when two piles are tapped quickly, only the first one opens, with its own values', async () => {
  const piles = useDeclaredPiles(declaration())
  const group = groupDeclaredPiles(response)[3]!
  const [first, second] = group.list
  group.list = [first!]
  const editing = piles.edit(first!)
  await Promise.all([piles.edit(second!), piles.add(group)])
  expect(['_p_a_s_s_', '_p_a_p_p_s_'].map((key) => NativeUtil.session(key))).toEqual([first!.extendObj, null])
  memoryPhone.views.find(({ address }) => address.includes('pilingApplyPileAdd'))!.close()
  await editing
})

it('a declaration sends its own photos first, then those of piles, and removed ones last', async () => {
  sendPhotos.mockResolvedValueOnce([{ Address: 'new.jpg' }])
  const photos = [
    { PilingAcceptanceID: 'a', target: 'pile.jpg' },
    { target: '_doc/own.jpg', label: '桩头' },
    { ID: '1', target: 'kept.jpg' },
  ]
  const images = await uploadPileDeclarationPhotos(photos, [
    { ID: '1', FileUrl: 'kept.jpg' },
    { ID: '2', FileUrl: 'gone.jpg' },
  ])
  expect(images).toEqual([
    { FileUrl: 'new.jpg', Label: '桩头', ID: null, IsDeleted: 0 },
    { FileUrl: 'kept.jpg', Label: '', ID: '1', IsDeleted: 0 },
    { FileUrl: 'pile.jpg', Label: '', IsDeleted: 0 },
    { ID: '2', FileUrl: 'gone.jpg', IsDeleted: 1 },
  ])
})

it.each([
  ['远端状态异常，无法完成图片上传', () => Promise.reject(new UploadRefusal('full'))],
  ['图片上传失败', () => Promise.reject(new NoFileInResponse('none'))],
])('a photo that the server refuses fails with "%s"', async (message, answer) => {
  sendPhotos.mockImplementationOnce(answer)
  await expect(uploadPileDeclarationPhotos([{ target: 'own.jpg' }], [])).rejects.toThrow(message)
})

it('a group without piles sends its count and no values', async () => {
  const [group] = groupDeclaredPiles(response).slice(3) as [PileGroup]
  group.list = []
  const body = await preparePileDeclarationBody(declaration(), [group], 1)
  expect([body.PilingApplyItemList.length, body.PilingApplyDetailList]).toEqual([1, []])
})

it.each([
  ['yes, it is the turn of the first approver', 2, [5, 1], true],
  ['yes, the turn of the first approver is still to come', 5, [5, 0], true],
  ['no, the first approver has acted', 2, [5, 2], false],
  ['no, the state of the first approver is unknown', 2, [5, null], false],
  ['no, there is no approver', 2, [5], false],
  ['no, the declaration is a draft', 1, [5, 1], false],
  ['no, the declaration is void', 255, [5, 1], false],
])('whether its author can revoke a declaration: %s', (_, Status, log, may) => {
  const document = {
    record: { Status },
    infos: { RouteLogList: log.map((step) => ({ Status: step })) },
    approval: { workFlowNodeShow: true },
  }
  expect(canRevokePileDeclaration(document as Parameters<typeof canRevokePileDeclaration>[0])).toBe(may)
})
