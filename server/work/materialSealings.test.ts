import { beforeAll, expect, it } from 'vitest'
import type { SentSealing } from '../../src/services/materialSealing/records'
import type { Call } from '../action'
import { accounts, memberships, projects } from '../company/records'
import { startSignIn } from '../company/signIns'
import * as controller from '../controllers/Admin/MaterialSealing'
import { materialTypes } from '../dictionaries/materialTypes'
import { FileStore } from '../objectStorage/files'
import { fillSamples } from '../samples/fill'
import { Store } from '../store/store'
import { materialSealings, type StoredSealing } from './materialSealings'

const CONTRACTOR = '13800000003'
const SUPERVISOR = '13800000002'
const SUBCONTRACTOR = '13800000004'

const store = new Store()
beforeAll(() => fillSamples(store))

function ask(Mobile: string, action: keyof typeof controller, content: unknown, key: string | null = null) {
  const [place] = store.table(memberships).where({ AccountID: store.table(accounts).where({ Mobile })[0]!.ID })
  const { token } = store.change(() => startSignIn(store, place!, '', 60_000))
  const call = { content, key, store, token, files: new FileStore(), page: { number: 1, size: 100 } }
  return store.change(() => controller[action].run(call as unknown as Call))
}

const projectNamed = (ProName: string) => store.table(projects).where({ ProName })[0]!.ProID
const classNamed = (MaterialTypeName: string) => store.table(materialTypes).where({ MaterialTypeName })[0]!.MaterialTypeID
const samples = () => store.table(materialSealings).where({ ProjectID: projectNamed('滨江澜庭') })

const sent = (fields: object = {}, FileUrl?: string): SentSealing => ({
  MaterialSealing: {
    ProjectID: projectNamed('滨江澜庭'), MaterialTypeID: classNamed('瓷砖'), MaterialName: '地砖', BrandName: '陶岭',
    PlaceOrigin: '佛山', UsePart: '阳台', FromOrg: '砺石建设', MaterialSealTime: '2026-03-01', MaterialModel: 'T1', Spec: '300 mm',
    Remark: null, ...fields,
  },
  MaterialSealingImagesList: FileUrl === '' ? [] : [{ FileUrl: 'gone.jpg', IsDeleted: true }, { FileUrl: FileUrl ?? 'a.jpg' }],
})
const stored = (sample: StoredSealing): SentSealing =>
  ({ MaterialSealing: sample, MaterialSealingImagesList: sample.images })

it.each<[name: string, who: string, action: 'Create' | 'Update', wish: () => SentSealing]>([
  ['a sample without a photo', CONTRACTOR, 'Create', () => sent({}, '')],
  ['one of an unknown class', CONTRACTOR, 'Create', () => sent({ MaterialTypeID: 'none' })],
  ['one for a project of others', CONTRACTOR, 'Create', () => sent({ ProjectID: projectNamed('锦城里') })],
  ['one without the right', SUBCONTRACTOR, 'Create', () => sent()],
  ['the edit of one that has been approved', CONTRACTOR, 'Update', () => stored(samples().find(({ Status }) => Status === 3)!)],
  ["the edit of another organisation's", SUPERVISOR, 'Update', () => stored(samples().find(({ Status }) => Status === 1)!)],
])('%s is refused', (_name, who, action, wish) => {
  const before = samples()
  expect(() => ask(who, action, wish())).toThrow(/./)
  expect(samples()).toEqual(before)
})

it('a sample whose answer got lost is registered once, as it was sent last, and is an open draft no more', () => {
  const count = samples().length
  ask(CONTRACTOR, 'Create', sent({ Status: 1 }), 'form')
  const id = ask(CONTRACTOR, 'Create', sent({ MaterialName: '防滑地砖' }, 'b.jpg'), 'form') as string
  expect(samples()).toHaveLength(count + 1)
  expect(store.table(materialSealings).get(id)).toMatchObject({
    MaterialName: '防滑地砖', MaterialTypeName: '瓷砖', Status: 3, ImgUrl: 'b.jpg', images: [{ FileUrl: 'b.jpg' }],
  })
})

it.each<[name: string, filter: () => object, found: string[]]>([
  ['a class with those below it', () => ({ MaterialTypeID: classNamed('机电安装') }), ['热镀锌钢管', '电力电缆']],
  ['a part of the model', () => ({ KeyWord: 'B06' }), ['蒸压加气混凝土砌块']],
  ['a status, and empty texts', () => ({ Status: 2, KeyWord: null, MaterialTypeID: '' }), ['蒸压加气混凝土砌块']],
])('finds by %s', (_name, filter, found) => {
  const wish = { ProjectID: projectNamed('滨江澜庭'), IsDeleted: false, OrderBy: 'CreateTime desc', ...filter() }
  const { Items } = ask(CONTRACTOR, 'GetPage', wish) as { Items: StoredSealing[] }
  expect(Items.map(({ MaterialName }) => MaterialName)).toEqual(found)
})
