import wasmAddress from 'zxing-wasm/writer/zxing_writer.wasm?url'

/** A QR code as an SVG picture. */
export async function drawCode(text: string): Promise<string> {
  const { prepareZXingModule, writeBarcode } = await import('zxing-wasm/writer')
  prepareZXingModule({ overrides: { locateFile: () => wasmAddress } })
  const { svg, error } = await writeBarcode(text, { format: 'QRCode' })
  if (error) throw new Error(error)
  return svg
}
