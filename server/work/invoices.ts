import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { createCanvas } from '@napi-rs/canvas'
import { randomUUID } from 'node:crypto'
import type { Invoice, InvoiceFilter, InvoiceRecord, RecognisedInvoice } from '../../src/services/invoices/records'
import { createPagedResult, parseTime, throwRefusal, type SignedCall, timeWithSlashes } from '../action'
import { omitFields } from '../company/lists'
import { performOnce } from '../company/receipts'
import { loadPicture } from '../objectStorage/pictures'
import { defineTable } from '../store/table'
import { incContracts } from './contracts'

export type StoredInvoice = Invoice &
  Pick<InvoiceRecord, 'TaxDetailList' | 'InvoiceDetailList'> & {
    InvoiceRegisterID: string
    IncContractID: string
    CreateTime: string
  }

export const invoices = defineTable<StoredInvoice>('invoice', 'InvoiceRegisterID', {
  by: 'IncContractID',
  of: incContracts,
})

export function registerInvoice(call: SignedCall<InvoiceRecord>): void {
  performOnce(call, 'invoice', () => keepInvoice(call, randomUUID()), { correct: (id) => keepInvoice(call, id) })
}

function keepInvoice({ content, store }: SignedCall<InvoiceRecord>, InvoiceRegisterID: string): string {
  const { InvoiceRegisterModel: invoice, TaxDetailList, InvoiceDetailList } = content
  const { IncContractID, ProID } =
    store.table(incContracts).get(invoice.IncContractID ?? '') ?? throwRefusal('合同不存在')
  const { InvoiceNumber, InvoiceCode } = invoice
  if (!InvoiceNumber || !InvoiceCode) throwRefusal('缺少发票编号')
  const same = store.whole.table(invoices).where({ InvoiceNumber, InvoiceCode })
  if (same.some((each) => each.InvoiceRegisterID !== InvoiceRegisterID)) throwRefusal('该发票已登记')
  store.table(invoices).put({
    ...invoice,
    InvoiceRegisterID,
    IncContractID,
    ProID,
    TaxDetailList: TaxDetailList ?? [],
    InvoiceDetailList: InvoiceDetailList ?? [],
    CreateTime: store.table(invoices).get(InvoiceRegisterID)?.CreateTime ?? timeWithSlashes(),
  })
  return InvoiceRegisterID
}

export function readInvoice({ content, store }: SignedCall<string>): InvoiceRecord {
  const { TaxDetailList, InvoiceDetailList, ...InvoiceRegisterModel } =
    store.table(invoices).get(content) ?? throwRefusal('发票不存在')
  return { InvoiceRegisterModel, TaxDetailList, InvoiceDetailList }
}

export function listInvoices({ content, page, store }: SignedCall<InvoiceFilter>) {
  const { ProID, PaymentTypeID, BillTypeID, CreateTimeStart, CreateTimeEnd, KeyWord } = content
  const isWithin = (time: number) =>
    time >= (parseTime(CreateTimeStart) ?? 0) && time <= (parseTime(CreateTimeEnd) ?? Infinity)
  const listedInvoices = store
    .table(invoices)
    .all()
    .filter(
      (each) =>
        each.ProID === ProID &&
        (!PaymentTypeID || each.PaymentTypeID === PaymentTypeID) &&
        (!BillTypeID || each.BillTypeID === BillTypeID) &&
        isWithin(parseTime(each.CreateTime) ?? 0) &&
        (!KeyWord || [each.ContractName, each.InvoiceNumber].some((text) => text?.includes(KeyWord))),
    )
    .sort((one, other) => (one.CreateTime < other.CreateTime ? 1 : -1))
  const { Items, ...rest } = createPagedResult(listedInvoices, page)
  return { ...rest, Items: Items.map((each) => omitFields(each, 'TaxDetailList', 'InvoiceDetailList')) }
}

/**
 * In px, for the longer side. Larger pictures are reduced to this size, at which the code of an invoice can still be
 * read.
 */
const MAX_PICTURE_SIZE = 1600

async function codeIn(picture: Buffer): Promise<string | null> {
  const { prepareZXingModule, readBarcodes } = await import('zxing-wasm/reader')
  const wasmBinary = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm'))
  await prepareZXingModule({ overrides: { wasmBinary: wasmBinary.buffer }, fireImmediately: true })
  const image = await loadPicture(picture)
  const scale = Math.min(1, MAX_PICTURE_SIZE / Math.max(image.width, image.height))
  const [width, height] = [Math.round(image.width * scale), Math.round(image.height * scale)]
  const context = createCanvas(width, height).getContext('2d')
  context.drawImage(image, 0, 0, width, height)
  const data = context.getImageData(0, 0, width, height) as unknown as ImageData
  const [code] = await readBarcodes(data, { formats: ['QRCode'], tryHarder: true })
  return code?.text ?? null
}

/**
 * Reads the text in the QR code of an invoice: "01,10,code,number,amount,yyyyMMdd,…". Null if it has no number or date.
 */
export function parseInvoiceQrText(text: string): RecognisedInvoice | null {
  const [, , InvoiceCode, InvoiceNumber, InvoiceAmount, day = ''] = text.split(',')
  const [, year, month, date] = /^(\d{4})(\d\d)(\d\d)$/.exec(day) ?? []
  if (!InvoiceNumber || !year) return null
  return { InvoiceCode, InvoiceNumber, InvoiceAmount, InvoiceDate: `${year}年${month}月${date}日` }
}

/** Reads the QR code of an invoice in a picture. Null if none can be read. */
export async function recogniseInvoice({
  content: { ImgBase },
}: SignedCall<{ ImgBase: string }>): Promise<RecognisedInvoice | null> {
  const [, data] = /^data:image\/[\w.+-]+;base64,(.+)$/s.exec(ImgBase) ?? []
  if (!data) throwRefusal('图片无法识别')
  const text = await codeIn(Buffer.from(data, 'base64')).catch(() => null)
  return text ? parseInvoiceQrText(text) : null
}
