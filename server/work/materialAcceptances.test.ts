import { beforeAll, beforeEach, expect, test } from 'vitest'
import { accounts, contractors, memberships, projects } from '../company/records'
import { startSignIn } from '../company/signIns'
import { materialTypes } from '../dictionaries/materialTypes'
import { findAction } from '../http/controllers'
import { perform } from '../http/perform'
import { FileStore } from '../objectStorage/files'
import { fillSamples } from '../samples/fill'
import { Store } from '../store/store'
import { type MaterialAcceptance, materialAcceptances } from './materialAcceptances'
import { userTasks } from './tasks'

const OWNER = '13800000001'
const SUPERVISOR = '13800000002'
const CONTRACTOR = '13800000003'

const store = new Store()
const project = () => store.table(projects).where({ ProName: '滨江澜庭' })[0]!
const idOf = (Mobile: string) => store.table(accounts).where({ Mobile })[0]!.ID

async function send(Mobile: string, action: string, PostContent: unknown, saveLocalTime?: string) {
  const place = store.table(memberships).where({ AccountID: idOf(Mobile), TopOrgID: project().TopOrgID })[0]!
  const { token: Token } = store.change(() => startSignIn(store, place, '', 60_000))
  const body = Buffer.from(JSON.stringify({ Token, PostContent, saveLocalTime }))
  const answer = await perform((await findAction(`/MORV.Api.Admin/MaterialAcceptance/${action}`)) ?? null,
    { query: new URLSearchParams(), headers: {}, body, store, files: new FileStore(), tokenLifetime: 60_000 })
  return answer as { State: number, Msg: string, PostContent: unknown }
}

beforeAll(() => fillSamples(store))
let id: string
const record = () => store.table(materialAcceptances).get(id)!

function application(changes: Partial<MaterialAcceptance> = {}) {
  const place = store.table(contractors).all().find(({ ProID, ContractorsName }) => ProID === project().ProID && ContractorsName.startsWith('砺石'))!
  return {
    MaterialAcceptance: {
      ProjectID: project().ProID, MaterialTypeID: store.table(materialTypes).all().at(-1)!.MaterialTypeID,
      ContractorsID: place.ContractorsID, RecipientID: idOf(CONTRACTOR), SupervisorID: idOf(SUPERVISOR),
      ConstructionID: idOf(OWNER), PlanDate: '2026-05-01', SupplyCategoryType: 2, ...changes,
    },
    MaterialAcceptanceItemList: [{ MaterialName: '商品混凝土', BrandName: '固岩', EntryNumber: '36' }],
  }
}

beforeEach(async () => { id = (await send(CONTRACTOR, 'Create', application())).PostContent as string })

const step = (fields: object = {}) => ({ MaterialAcceptanceTracking: { MaterialAcceptanceID: id, Content: '' }, MaterialImagesList: [], ...fields })
const arrival = (ReceiptNumber: unknown = 31.5) =>
  step({ MaterialAcceptanceItemList: [{ ...record().ItemList[0], ReceiptNumber }] })
const waiting = () => store.table(userTasks).where({ BusinessTableID: id, Status: 1 }).map(({ AccountID }) => AccountID)

test('of two colleagues who confirm the same arrival one wins, and the other reads why not', async () => {
  expect(waiting()).toEqual([idOf(CONTRACTOR)])
  expect(await send(SUPERVISOR, 'ArrivalConfirm', arrival())).toMatchObject({ State: 2, Msg: '您所在的单位不能进行此操作' })
  expect(await send(CONTRACTOR, 'ArrivalConfirm', arrival())).toMatchObject({ State: 1 })
  expect(waiting()).toEqual([idOf(SUPERVISOR)])
  const late = await send(CONTRACTOR, 'ArrivalConfirm', arrival())
  expect(late).toMatchObject({ State: 2 })
  expect(late.Msg).toContain('高建军已于')
  expect(record()).toMatchObject({ Status: 2, ItemList: [{ EntryNumber: 36, ReceiptNumber: 31.5 }] })
})
