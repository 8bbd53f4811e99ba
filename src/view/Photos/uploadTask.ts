import { onScopeDispose, readonly, ref } from 'vue'
import { shell } from '@shell'
import { EventUtil, type EventRecord } from '@/app/events'
import { pagePath } from '@/app/pagePath'
import { refusalOf } from '@/app/request'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'
import {
  type AlbumPhoto, AppUploadFileCreate, AppUploadFileTaskUpdateStatus, type UploadTaskStatus,
} from '@/services/album'
import { Utils } from '@/utils'

const BEAT = 3000
/** So many heartbeats may be lost in a row: a minute without a network. */
const LOST_MOST = 20
const REPORT_TRIES = 3

const CHOOSING = 2
const SENDING = 3
const ENDED = 4
const CONFIRMED = 1

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

/** Tries again while the server isn't reached; a refusal is its last word. */
async function insistently<T>(request: () => Promise<T>, tries = REPORT_TRIES): Promise<T> {
  try {
    return await request()
  } catch (error) {
    if (refusalOf(error) || tries <= 1) throw error
    await pause(BEAT)
    return insistently(request, tries - 1)
  }
}

/** The file that the task gets; undefined when the photo could not be sent. */
async function sendPhoto(photo: AlbumPhoto) {
  try {
    return (await NativeUtil.uploadImgs([photo]))[0]
  } catch (error) {
    Utils.showErrorTips(error, pagePath())
    return undefined
  }
}

/** Tells the server again and again that the phone is at work, until either side ends the task. */
function useTaskLife(AUFTID: string) {
  let status: UploadTaskStatus = CHOOSING
  let isOver = false
  let lost = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  const report = (Status: UploadTaskStatus, FileCount?: number) =>
    AppUploadFileTaskUpdateStatus({ AUFTID, Status, FileCount })

  function stop() {
    isOver = true
    clearTimeout(timer)
  }

  function close(text: string) {
    if (isOver) return
    stop()
    shell.toast(text)
    EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  }

  async function beat(FileCount?: number) {
    try {
      const task = await report(status, FileCount)
      lost = task ? 0 : lost + 1
      if (task?.Status === ENDED) close('任务终止')
    } catch (error) {
      lost++
      if (refusalOf(error)) close('任务异常')
    }
    if (lost > LOST_MOST) close('任务异常')
  }

  async function beatOn() {
    await beat()
    if (!isOver) timer = setTimeout(() => void beatOn(), BEAT)
  }
  void beatOn()

  return {
    isOver: () => isOver,
    close,
    beginSending(count: number) {
      status = SENDING
      return beat(count)
    },
    /** The server hears of it when it can; it notices the silence anyway. */
    async giveUp() {
      if (isOver) return
      stop()
      await report(ENDED).catch((error: unknown) => Utils.showErrorTips(error, pagePath()))
    },
  }
}

type TaskLife = ReturnType<typeof useTaskLife>

/** The back key asks first, and the server hears of a page that goes away otherwise. */
function guardPage({ isOver, giveUp }: TaskLife) {
  async function ask() {
    if (await NativeUI.showDialog('提示', '是否取消传输', ['取消', '确定']) !== CONFIRMED) return
    await Promise.race([giveUp(), pause(BEAT)])
    EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  }

  function guard(event: EventRecord) {
    if (isOver()) return
    event.preventDefault()
    void ask()
  }
  EventUtil.on(EventUtil.ENUMS.BACK_BUTTON, guard)
  onScopeDispose(() => EventUtil.off(EventUtil.ENUMS.BACK_BUTTON, guard))
  shell.views.current().on('close', () => void giveUp())
}

/** A task that the server has opened for photos of this phone. It lives as long as the page tells that it does. */
export function useUploadTask(AUFTID: string) {
  const progress = ref<string | null>(null)
  const life = useTaskLife(AUFTID)
  guardPage(life)

  async function sendAll(photos: readonly AlbumPhoto[]) {
    let failed = 0
    for (const [ObjIndex, photo] of photos.entries()) {
      progress.value = `正在上传${ObjIndex}/${photos.length}`
      const file = await sendPhoto(photo)
      if (life.isOver()) return
      const { Address: FileUrl = '', FileType = '' } = file ?? {}
      await insistently(() => AppUploadFileCreate({ AUFTID, Status: file ? 1 : 2, FileUrl, FileType, ObjIndex }))
      if (!file) failed++
    }
    life.close(failed ? `上传完成，其中${failed}张上传失败` : '上传完成')
  }

  async function send(photos: readonly AlbumPhoto[]) {
    if (progress.value !== null) return
    progress.value = ''
    try {
      await life.beginSending(photos.length)
      if (!life.isOver()) await sendAll(photos)
    } catch (error) {
      Utils.showErrorTips(error, pagePath())
      await life.giveUp()
      shell.toast('任务异常')
      EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
    }
  }

  return { progress: readonly(progress), send }
}
