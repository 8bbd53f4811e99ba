import { createCanvas, loadImage } from '@napi-rs/canvas'
import { expect, it } from 'vitest'
import { renderSVG } from 'uqr'
import type { SignedCall } from '../action'
import { parseInvoiceQrText, recogniseInvoice } from './invoices'

/** A photo of an invoice, with its code in a corner and a little turned. With null it has no code. */
async function photoOf(text: string | null) {
  const context = createCanvas(1200, 900).getContext('2d')
  context.fillStyle = '#f4efe6'
  context.fillRect(0, 0, 1200, 900)
  if (text) {
    const code = await loadImage(Buffer.from(renderSVG(text, { border: 4 })))
    context.rotate(0.06)
    context.drawImage(code, 120, 80, 320, 320)
  }
  return `data:image/jpeg;base64,${context.canvas.toBuffer('image/jpeg').toString('base64')}`
}

const read = async (text: string | null) =>
  recogniseInvoice({ content: { ImgBase: await photoOf(text) } } as SignedCall<{ ImgBase: string }>)

it('an invoice is recognised by the code in its picture, and a picture without a code gives null', async () => {
  expect(await read('01,10,3300262130,30271701,4000,20261208,,A1B2')).toEqual({
    InvoiceCode: '3300262130',
    InvoiceNumber: '30271701',
    InvoiceAmount: '4000',
    InvoiceDate: '2026年12月08日',
  })
  expect(await read('01,04,044002100111,55912,341.09,20260305,,')).toMatchObject({
    InvoiceNumber: '55912',
    InvoiceAmount: '341.09',
  })
  expect(await read(null)).toBeNull()
  expect(parseInvoiceQrText('https://example.com')).toBeNull()
})
