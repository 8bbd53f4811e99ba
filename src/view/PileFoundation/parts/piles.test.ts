import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, reactive } from 'vue'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { findMistakeMessage } from '@/components/form'
import { NativeUI } from '@/native/ui'
import type { PileDrawing } from '@/services/pileFoundation'
import type { PileFormValues } from '@/services/pileFoundation/drafts'
import { NO_ID } from '@/utils/noId'
import { pileDrawingTree } from './drawingTree'
import { usePileChoosers } from './pileChoices'
import { pileFormChecks, usePileAcceptanceForm } from './pileForm'
import { sendPile } from './sending'

const server = vi.hoisted(() => ({ posted: [] as unknown[], isCut: false, lacksTypes: false, comesLate: false }))
vi.mock('vue-router', () => ({ useRoute: () => ({ query: { parent: 'pileFoundation', call: 'changed' } }) }))
vi.mock('@/sync/photos', () => ({
  sendPhotos: (photos: { source: string }[]) =>
    Promise.resolve(photos.map(({ source }) => ({ Address: `up/${source}` }))),
}))
vi.mock('@/services/pileFoundation', async (load) => ({
  ...(await load()),
  PilingAcceptanceCreate: (...sent: unknown[]) => {
    server.posted.push(sent)
    return server.isCut ? Promise.reject(new Error('cut')) : Promise.resolve()
  },
  readPileDiameters: (type: string) => Promise.resolve([{ ParameterExtID: `${type}-800`, ParameterExtName: 'Φ800' }]),
  readPileTypes: () =>
    Promise.resolve([
      { id: 1, type: '管桩' },
      { id: 2, type: '灌注桩' },
    ]),
  readPilePhotoTypes: async (type: string) => {
    if (server.comesLate)
      await new Promise((resolve) => {
        setTimeout(resolve, 20)
      })
    return server.lacksTypes
      ? Promise.reject(new Error('cut'))
      : Promise.resolve([{ ParameterExtID: type === '2' ? 'b' : 'a' }])
  },
}))

const group = (id: string, photos: string[], IsMust = false) => ({
  ParameterExtID: id,
  ParameterExtName: `${id}!`,
  IsMust,
  imgs: photos.map((source) => ({ source })),
})
const form = {
  PilingNo: 'Z1',
  PilingTypeID: '1',
  PilingTypeName: '管桩',
  PilingRadiusID: 'r',
  PilingRadiusName: 'Φ500',
  PileMachineNo: '3',
  Remark: null,
}
const valuesOf = (values: Partial<PileFormValues>): PileFormValues => ({
  form,
  imgTree: [],
  imgList: [],
  pileTypeObj: {},
  project: { ProID: 'p', ProName: '滨江' } as PileFormValues['project'],
  sessionData: null,
  ...values,
})

beforeEach(() => {
  memoryPhone.reset()
  server.posted = []
})

it('a pile is sent with its photos numbered across all types, and with the drawing from which the form was opened', async () => {
  const sessionData = {
    ProjectPicID: 'd',
    PicUrl: 'd.png',
    PicName: '1#',
    IncContractID: 'c',
    ContractName: 'C',
    ProjectPicTagJson: '{}',
  }
  const imgTree = [group('a', ['1', '2']), group('b', []), group('c', ['3'])]
  await sendPile(valuesOf({ imgTree, imgList: [{ source: 'hidden' }], sessionData }), 7, () => undefined)
  const [[content, fields]] = server.posted as [[Record<string, unknown>, unknown]]
  expect(fields).toEqual({ saveLocalTime: 7 })
  expect(content.PilingAcceptanceImgList).toEqual([
    { PicUrl: 'up/1', Number: 0, ParameterExtID: 'a' },
    { PicUrl: 'up/2', Number: 1, ParameterExtID: 'a' },
    { PicUrl: 'up/3', Number: 2, ParameterExtID: 'c' },
  ])
  expect(content.PilingAcceptanceModel).toEqual({
    ProjectID: 'p',
    ProjectName: '滨江',
    HeadImgUrl: 'up/1',
    ApplyTime: expect.stringMatching(/^\d{4}\/\d\d\/\d\d \d\d:\d\d:\d\d$/) as string,
    ...sessionData,
    ...form,
  })
})

it('leaving the form after a lost response reloads the drawing and does not send the pile again', async () => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  const drawing = memoryPhone.create({ id: 'drawing', address: '_www/application/index.html#/pileFoundation' })
  const scope = effectScope()
  const { form: pile } = scope.run(usePileAcceptanceForm)!
  await vi.waitFor(() => expect(pile.ready).toBe(true))
  Object.assign(pile.values, valuesOf({ imgList: [{ source: '1' }] }))
  server.isCut = true
  await pile.submit()
  server.isCut = false
  EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  await vi.waitFor(() => expect(drawing.calls).toEqual([['EventUtil.trigger', 'changed', undefined]]))
  expect(server.posted).toHaveLength(1)
  scope.stop()
})

const empty = { ...form, PilingNo: '', PilingTypeID: null, PilingRadiusID: null, PileMachineNo: null }

it.each<[Partial<PileFormValues>, string | undefined]>([
  [{ form: empty, imgTree: [group('a', ['1'], true), group('b', [], true)] }, '请至少添加一张 b! 的照片'],
  [{ form: empty, imgTree: [group('a', [])], imgList: [{ source: 'hidden' }] }, '需要至少拍摄或选择一张图片'],
  [{ form: empty }, '需要至少拍摄或选择一张图片'],
  [{ form: empty, imgList: [{ source: '1' }] }, '请输入桩基编号'],
  [{ form: { ...empty, PilingNo: 'Z1' }, imgList: [{ source: '1' }] }, '请选择桩基类型'],
  [{ imgList: [{ source: '1' }] }, undefined],
])('photos are checked before the other fields: case %#', (values, mistake) => {
  expect(findMistakeMessage(valuesOf(values), pileFormChecks)).toBe(mistake)
})

it('two taps before the pile types have loaded open one list', async () => {
  const values = reactive(valuesOf({ form: empty }))
  const scope = effectScope()
  const choices = scope.run(() => usePileChoosers(() => values, vi.fn()))!
  const list = vi.spyOn(NativeUI, 'showList').mockImplementation((types) => Promise.resolve(types[0]!))
  await Promise.all([choices.chooseType(), choices.chooseType()])
  expect([values.form.PilingTypeID, list.mock.calls.length]).toEqual(['1', 1])
  list.mockRestore()
  scope.stop()
})

it('choosing a diameter while a new pile type is loading offers the diameters of the new type', async () => {
  const values = reactive(valuesOf({ form: { ...form, PilingTypeID: '2' } }))
  const scope = effectScope()
  const choices = scope.run(() => usePileChoosers(() => values, vi.fn()))!
  const list = vi.spyOn(NativeUI, 'showList').mockImplementation((entries) => Promise.resolve(entries[0]!))
  server.comesLate = true
  const chosen = choices.chooseType()
  await new Promise((resolve) => {
    setTimeout(resolve)
  })
  await Promise.all([chosen, choices.chooseDiameter()])
  expect(values.form).toMatchObject({ PilingTypeID: '1', PilingRadiusID: '1-800' })
  list.mockRestore()
  scope.stop()
})

const old = [group('old', ['1', '2'])]

it.each([
  ['are removed from the form once the user agrees', old, 1, false, '1', [['a', []]], ['1', '2']],
  ['stay, as does that type, if the user cancels', old, 0, false, '2', [['old', ['1', '2']]], []],
  ['stay if the user cancels, also for a type without photo types', [], 0, false, '2', [], []],
  ['stay, as does that type, if new photo types fail to load', old, 1, true, '2', [['old', ['1', '2']]], []],
])('photos of the previous pile type %s', async (_, imgTree, answer, lacksTypes, type, shown, left) => {
  const sourcesOf = (photos: { source?: string }[]) => photos.map(({ source }) => source)
  const values = reactive(valuesOf({ form: { ...form, PilingTypeID: '2' }, imgTree, imgList: [{ source: '0' }] }))
  const putAway = vi.fn<(photos: { source?: string }[]) => void>()
  const scope = effectScope()
  const choices = scope.run(() => usePileChoosers(() => values, putAway))!
  const list = vi.spyOn(NativeUI, 'showList').mockImplementation((types) => Promise.resolve(types[0]!))
  vi.spyOn(NativeUI, 'showDialog').mockResolvedValueOnce(answer)
  server.lacksTypes = lacksTypes
  await choices.chooseType()
  server.lacksTypes = false
  expect(values.imgTree.map(({ ParameterExtID, imgs }) => [ParameterExtID, sourcesOf(imgs)])).toEqual(shown)
  expect([values.form.PilingTypeID, sourcesOf(values.imgList)]).toEqual([type, ['0']])
  expect(putAway.mock.calls.flatMap(([photos]) => sourcesOf(photos))).toEqual(left)
  expect(memoryPhone.toasts).toEqual(lacksTypes ? ['获取照片类型失败'] : [])
  list.mockRestore()
  scope.stop()
})

it('drawings are listed below their contracts, and a search finds them by either name', () => {
  const drawing = (PicName: string, contract: string) =>
    ({ ProjectPicID: PicName, PicName, IncContractID: contract, ContractName: `${contract}合同` }) as PileDrawing
  const drawings = [drawing('1#楼', 'b'), drawing('2#楼', 'a'), drawing('3#楼', 'b')]
  const titles = (text: string) =>
    pileDrawingTree(drawings, text).map(({ title, children }) => [title, ...children.map((child) => child.title)])
  expect(titles('')).toEqual([
    ['b合同', '1#楼', '3#楼'],
    ['a合同', '2#楼'],
  ])
  expect(titles('b合')).toEqual([['b合同', '1#楼', '3#楼']])
  expect(titles('3#')).toEqual([['b合同', '3#楼']])
  drawings.push({ ...drawing('4#楼', 'c'), ContractName: null as unknown as string })
  expect(titles('')).toHaveLength(3)
  drawings.unshift(drawing('总图', NO_ID))
  expect(titles('').slice(0, 2)).toEqual([
    ['b合同', '1#楼', '3#楼'],
    ['a合同', '2#楼'],
  ])
  expect(titles('总图')).toEqual([['总图']])
})
