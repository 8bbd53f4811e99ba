import { signedInUser } from '@/app/permissions'
import { WATERMARK_COLOR } from '@/style/colors'
import { waitForPaint } from '@/utils/nextPaint'

const SIDE = 180
const TILT = (-35 * Math.PI) / 180

function drawTile(text: string): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = SIDE
  canvas.height = SIDE
  const pen = canvas.getContext('2d')!
  pen.translate(SIDE * 0.6, SIDE * 0.7)
  pen.rotate(TILT)
  pen.font = 'bold 16px Arial'
  pen.fillStyle = WATERMARK_COLOR
  pen.textAlign = 'center'
  pen.fillText(text, 0, 0)
  return canvas
}

/** Covers the page with a faint text, by default the user's name. Touches reach the page through it. */
export function createWatermarkMask(text = '') {
  const mask = document.createElement('div')
  Object.assign(mask.style, {
    position: 'fixed',
    left: '0',
    top: '0',
    width: '100%',
    height: '100%',
    zIndex: '200',
    pointerEvents: 'none',
  })
  document.body.append(mask)
  // Draws the text after the page has appeared: drawing and encoding it would delay the page noticeably.
  void waitForPaint().then(() =>
    drawTile(text || signedInUser()?.UserName || ' ').toBlob((picture) => {
      if (picture) mask.style.backgroundImage = `url(${URL.createObjectURL(picture)})`
    }),
  )
}
