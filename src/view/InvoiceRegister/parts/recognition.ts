import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { readLocalFile } from '@/native/transfers/files'
import { runWithWaitingLayer } from '@/native/waiting'
import { type Invoice, InvoiceRegisterInvoiceRecognition, type RecognisedInvoice } from '@/services/invoices'
import { formatDate, parseRecordTime } from '@/utils'

/** Converts "2026年3月5日" to "2026-03-05". Returns undefined if the text is no valid date, such as June 31. */
export function parseChineseDate(text: string | null | undefined): string | undefined {
  const written = (text ?? '').replace('年', '-').replace('月', '-').replace('日', '')
  const date = parseRecordTime(written)
  return date.getDate() === Number(/^\d+\D\d+\D(\d+)/.exec(written)?.[1]) ? formatDate(date, 'yyyy-MM-dd') : undefined
}

/** The values that were recognised. The others are left out, so that the form keeps what it has. */
export function recognisedInvoiceFields({
  InvoiceCode,
  InvoiceNumber,
  InvoiceAmount,
  InvoiceDate,
}: RecognisedInvoice): Partial<Invoice> {
  const read = { InvoiceCode, InvoiceNumber, InvoiceAmount, InvoiceDate: parseChineseDate(InvoiceDate) }
  return Object.fromEntries(Object.entries(read).filter(([, value]) => Number(value) !== 0 && value))
}

const dataUrlOf = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error!)
    reader.readAsDataURL(file)
  })

/** Recognises the invoice in the photo. If that fails, tells the user and returns null. */
export async function recogniseInvoicePhoto({ original, target, source }: GridPhoto): Promise<Partial<Invoice> | null> {
  try {
    return await runWithWaitingLayer(async () => {
      const file = await readLocalFile(original || target || source || '')
      const fields = recognisedInvoiceFields(
        (await InvoiceRegisterInvoiceRecognition({ ImgBase: await dataUrlOf(file) })) ?? {},
      )
      if (!Object.keys(fields).length) throw new Error('nothing was read')
      return fields
    }, '正在识别发票')
  } catch (error) {
    shell.toast('识别失败')
    logFailure(error)
    return null
  }
}
