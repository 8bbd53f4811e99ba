import { renderSVG } from 'uqr'
import type { PhotoTaskAtDesk } from '../work/uploadTasks'
import { renderWebsitePage } from './layout'

/** Draws the QR code that makes the application's scanner open this photo task. */
export const drawPhotoTaskQrCode = (AUFTID: string) =>
  renderSVG(JSON.stringify({ type: 'newPhotoTransmissionTask', content: AUFTID }), { border: 4 })

const style = `
  body { max-width: 960px; }
  main { text-align: center; }
  #code { width: min(320px, 100%); }
  #state { margin: 8px 0 16px; font-weight: 600; }
  #photos { display: grid; grid-template-columns: repeat(auto-fill, minmax(140px, 1fr)); gap: 8px; }
  #photos img { display: block; width: 100%; aspect-ratio: 1; border-radius: 6px; object-fit: cover; }
  button { min-height: 44px; margin-top: 24px; padding: 0 24px; border: 0; border-radius: 6px; font: inherit; }
  button { background: #0096f9; color: #fff; }
  button:disabled { background: #b8c2cc; }`

const content = `
<img id="code" alt="任务二维码" hidden>
<p id="state" role="status">正在新建任务</p>
<div id="photos"></div>
<button type="button">新建任务</button>`

// The functions below are sent to the browser as text: there they can only use what `script` contains. They must not
// define named functions themselves: tsx would add calls of a helper that the browser lacks.

async function ask<T>(action: string, PostContent: string): Promise<T> {
  const response = await fetch(`/MORV.Api.Admin/AppUploadFileTask/${action}`, {
    method: 'POST',
    body: JSON.stringify({ PostContent }),
  })
  const answer = (await response.json()) as { State: number; Msg: string; PostContent: T }
  if (answer.State !== 1) throw new Error(answer.Msg)
  return answer.PostContent
}

function describe({ phase, FileCount, UserName, photos, failed, isSilent }: PhotoTaskAtDesk): string {
  const received = `已收到${photos.length}张照片${failed ? `，${failed}张发送失败` : ''}`
  const silence = isSilent ? '（手机暂时没有回应）' : ''
  return {
    waiting: '请在手机应用的工作台点“扫一扫”，扫描二维码',
    choosing: `${UserName}已打开任务，正在选择照片${silence}`,
    sending: `${UserName}正在发送照片，${received}，共${FileCount || '若干'}张${silence}`,
    complete: `传输完成，${received}`,
    ended: `任务已终止，${received}`,
  }[phase]
}

function show(task: PhotoTaskAtDesk) {
  const { AUFTID, phase, photos, isSilent } = task
  const code = document.querySelector<HTMLImageElement>('#code')!
  const gallery = document.querySelector<HTMLElement>('#photos')!
  if (gallery.dataset.task !== AUFTID) {
    gallery.dataset.task = AUFTID
    gallery.replaceChildren()
    code.src = `/Morv.Html.Website/photoTask/${AUFTID}.svg`
  }
  code.hidden = phase !== 'waiting'
  document.querySelector('#state')!.textContent = describe(task)
  document.querySelector('button')!.disabled = phase === 'sending' && !isSilent
  for (const address of photos.slice(gallery.childElementCount)) {
    const link = Object.assign(document.createElement('a'), { href: address, target: '_blank' })
    link.append(Object.assign(new Image(), { src: address, alt: '收到的照片' }))
    gallery.append(link)
  }
}

/**
 * Shows the task whose id follows the "#" of the address, or creates one. With the id in the address, the photos are
 * still there after a reload.
 */
async function refresh() {
  const AUFTID = location.hash.slice(1)
  const task = AUFTID && (await ask<PhotoTaskAtDesk | null>('GetSingle', AUFTID))
  if (AUFTID !== location.hash.slice(1)) return
  if (task) show(task)
  else location.replace(`#${await ask<string>('Create', '')}`)
}

async function watch() {
  await refresh().catch(() => {
    document.querySelector('#state')!.textContent = '连接已断开，正在重试'
  })
  setTimeout(() => void watch(), 1000)
}

async function renew() {
  location.hash = await ask<string>('Create', location.hash.slice(1))
}

export const photoTaskPage = renderWebsitePage({
  title: '手机传照片',
  style,
  content,
  script: `${[ask, describe, show, refresh, watch, renew].join('\n')}
document.querySelector('button').onclick = renew
onhashchange = refresh
watch()`,
})
