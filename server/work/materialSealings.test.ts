/*
 * Tests the registration, editing and search of sealed samples by sending requests to a sample
 * company and comparing the answers with its store. The tests share one company, so a sample
 * registered by one of them is still there for the next. That is why they compare with the rows or
 * the count found at their start.
 */
import { expect, it } from 'vitest'
import type { MaterialSealing, SealingToSave } from '../../src/services/materialSealing/records'
import { CONTRACTOR, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import { projects } from '../company/records'
import { materialTypes } from '../dictionaries/materialTypes'
import { materialSealings, type StoredSealing } from './materialSealings'

const SUBCONTRACTOR = '13800000004'

const company = await SampleCompany.create()
const {
  store,
  project: { ProID: ProjectID },
} = company
const send = company.sender('MaterialSealing')

const classNamed = (MaterialTypeName: string) =>
  store.table(materialTypes).where({ MaterialTypeName })[0]!.MaterialTypeID
const samples = () => store.table(materialSealings).where({ ProjectID })

/**
 * `FileUrl` has three cases: an empty text gives no photo at all, a missing one gives a.jpg, and
 * any other text is used as it is. The deleted photo comes first in the list, so a sample that
 * took its cover image from the unfiltered list would show gone.jpg.
 */
const newSample = (fields: object = {}, FileUrl?: string): SealingToSave => ({
  MaterialSealing: {
    ProjectID,
    MaterialTypeID: classNamed('瓷砖'),
    MaterialName: '地砖',
    BrandName: '陶岭',
    PlaceOrigin: '佛山',
    UsePart: '阳台',
    FromOrg: '砺石建设',
    MaterialSealTime: '2026-03-01',
    MaterialModel: 'T1',
    Spec: '300 mm',
    Remark: null,
    ...fields,
  },
  MaterialSealingImagesList:
    FileUrl === '' ? [] : [{ FileUrl: 'gone.jpg', IsDeleted: true }, { FileUrl: FileUrl ?? 'a.jpg' }],
})
const stored = (sample: StoredSealing): SealingToSave => ({
  MaterialSealing: sample,
  MaterialSealingImagesList: sample.images,
})

// Each wish is a function, so it looks up its sample when its own test runs, not when the list of
// cases is built.
it.each<[name: string, who: string, action: 'Create' | 'Update', wish: () => SealingToSave]>([
  ['a sample without a photo', CONTRACTOR, 'Create', () => newSample({}, '')],
  ['a sample of an unknown class', CONTRACTOR, 'Create', () => newSample({ MaterialTypeID: 'none' })],
  [
    'a sample for a project of others',
    CONTRACTOR,
    'Create',
    () => newSample({ ProjectID: store.table(projects).where({ ProName: '锦城里' })[0]!.ProID }),
  ],
  ['a sample by a user without the right', SUBCONTRACTOR, 'Create', () => newSample()],
  ['an edit of an approved sample', CONTRACTOR, 'Update', () => stored(samples().find(({ Status }) => Status === 3)!)],
  [
    "an edit of another organisation's sample",
    SUPERVISOR,
    'Update',
    () => stored(samples().find(({ Status }) => Status === 1)!),
  ],
])('%s is refused', async (_name, who, action, wish) => {
  // Comparing the complete rows also catches a refused edit that has changed some field before it
  // failed.
  const before = samples()
  expect(await send(who, action, wish())).toMatchObject({
    State: expect.toBeOneOf([2, 7]),
    Msg: expect.stringMatching(/./),
  })
  expect(samples()).toEqual(before)
})

it('a sample that is sent again after a lost response is registered once, with its changes, and is approved', async () => {
  const count = samples().length
  // The status sent here is expected to have no effect: the sample ends with status 3. Both
  // requests carry the key "form", which marks the second as a repetition of the first.
  await send(CONTRACTOR, 'Create', newSample({ Status: 1 }), 'form')
  const { PostContent: id } = await send<string>(
    CONTRACTOR,
    'Create',
    newSample({ MaterialName: '防滑地砖' }, 'b.jpg'),
    'form',
  )
  expect(samples()).toHaveLength(count + 1)
  // `toMatchObject` compares the length of arrays, so this also proves that neither a.jpg nor the
  // deleted photo is left in the sample.
  expect(store.table(materialSealings).get(id)).toMatchObject({
    MaterialName: '防滑地砖',
    MaterialTypeName: '瓷砖',
    Status: 3,
    ImgUrl: 'b.jpg',
    images: [{ FileUrl: 'b.jpg' }],
  })
})

// The last case shows that a null keyword and an empty class don't narrow the search.
it.each<[name: string, filter: () => object, found: string[]]>([
  ['a class with those below it', () => ({ MaterialTypeID: classNamed('机电安装') }), ['热镀锌钢管', '电力电缆']],
  ['a part of the model', () => ({ KeyWord: 'B06' }), ['蒸压加气混凝土砌块']],
  ['a status, and empty texts', () => ({ Status: 2, KeyWord: null, MaterialTypeID: '' }), ['蒸压加气混凝土砌块']],
])('samples are found by %s', async (_name, filter, found) => {
  const wish = { ProjectID, IsDeleted: false, OrderBy: 'CreateTime desc', ...filter() }
  const { PostContent } = await send<{ Items: MaterialSealing[] }>(CONTRACTOR, 'GetPage', wish)
  // `toEqual` checks the order, too, so the first case also depends on the sorting by
  // `CreateTime`.
  expect(PostContent.Items.map(({ MaterialName }) => MaterialName)).toEqual(found)
})
