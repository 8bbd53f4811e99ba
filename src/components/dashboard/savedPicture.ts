import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { TEXT_COLOR, WHITE } from '@/style/colors'
import type { ChartSeries } from './chart'

const HEAD = 64
const MARGIN = 16
const MARK = 12

/** Copies the drawing onto a white background, below its title and a legend. */
function pictureOf(canvas: HTMLCanvasElement, title: string, series: readonly ChartSeries[]): HTMLCanvasElement {
  const scale = canvas.width / canvas.clientWidth
  const picture = document.createElement('canvas')
  picture.width = canvas.width
  picture.height = canvas.height + HEAD * scale
  const context = picture.getContext('2d')!
  context.fillStyle = WHITE
  context.fillRect(0, 0, picture.width, picture.height)
  context.drawImage(canvas, 0, HEAD * scale)
  context.scale(scale, scale)
  context.textBaseline = 'middle'
  context.fillStyle = TEXT_COLOR
  context.font = '600 16px sans-serif'
  context.fillText(title, MARGIN, 20, canvas.clientWidth - 2 * MARGIN)
  context.font = '13px sans-serif'
  let place = MARGIN
  for (const { name, color } of series) {
    context.fillStyle = color
    context.fillRect(place, 46 - MARK / 2, MARK, MARK)
    context.fillStyle = TEXT_COLOR
    context.fillText(name, place + MARK + 4, 46)
    place += MARK + 4 + context.measureText(name).width + MARGIN
  }
  return picture
}

/** Saves a chart as a picture on the phone, and shows a toast with the result. */
export async function saveChartAsPicture(
  canvas: HTMLCanvasElement,
  title: string,
  series: readonly ChartSeries[],
): Promise<void> {
  const picture = await new Promise<Blob | null>((resolve) => pictureOf(canvas, title, series).toBlob(resolve))
  const name = `${title}.png`
  const path = `_downloads/${name}`
  const isSaved =
    picture !== null &&
    (await shell.files
      .write(path, picture)
      .then(() => shell.exportFile(path, name))
      .catch(logFailure))
  shell.toast(isSaved ? '已保存到手机相册' : '图片保存失败，请重试')
}
