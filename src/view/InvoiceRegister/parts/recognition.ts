import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { readLocalFile } from '@/native/transfers/files'
import { whileWaiting } from '@/native/waiting'
import { type Invoice, InvoiceRegisterInvoiceRecognition, type ReadInvoice } from '@/services/invoices'
import { formatDate, readTime } from '@/utils'

/** "2026年3月5日" as "2026-03-05"; undefined for what is no day, as the 31st of June. */
export function dayIn(text: string | null | undefined): string | undefined {
  const written = (text ?? '').replace('年', '-').replace('月', '-').replace('日', '')
  const date = readTime(written)
  return date.getDate() === Number(/^\d+\D\d+\D(\d+)/.exec(written)?.[1]) ? formatDate(date, 'yyyy-MM-dd') : undefined
}

/** The values that were read; what wasn't leaves the form as it is. */
export function readValues({ InvoiceCode, InvoiceNumber, InvoiceAmount, InvoiceDate }: ReadInvoice): Partial<Invoice> {
  const read = { InvoiceCode, InvoiceNumber, InvoiceAmount, InvoiceDate: dayIn(InvoiceDate) }
  return Object.fromEntries(Object.entries(read).filter(([, value]) => Number(value) !== 0 && value))
}

const dataUrlOf = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error!)
    reader.readAsDataURL(file)
  })

/** Reads the invoice in the picture; null when it can't be read, which the user is told. */
export async function recognise({ original, target, source }: GridPhoto): Promise<Partial<Invoice> | null> {
  try {
    return await whileWaiting(async () => {
      const file = await readLocalFile(original || target || source || '')
      const known = readValues((await InvoiceRegisterInvoiceRecognition({ ImgBase: await dataUrlOf(file) })) ?? {})
      if (!Object.keys(known).length) throw new Error('nothing was read')
      return known
    }, '正在识别发票')
  } catch (error) {
    shell.toast('识别失败')
    logFailure(error)
    return null
  }
}
