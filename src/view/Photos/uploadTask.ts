import { readonly, ref } from 'vue'
import { shell } from '@shell'
import { type EventRecord, EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { refusalOf } from '@/app/request'
import { NativeUtil } from '@/native'
import { askToConfirm } from '@/native/confirming'
import { NativeUI } from '@/native/ui'
import {
  type AlbumPhoto,
  AppUploadFileCreate,
  AppUploadFileTaskUpdateStatus,
  type UploadTaskStatus,
} from '@/services/album'
import { formatDate } from '@/utils'
import { pause } from '@/utils/pause'
import { newSaveLocalTime } from '@/utils/saveTime'

const BEAT = 3000
/** How many heartbeats in a row may fail: a minute without a network. */
const MAX_LOST_BEATS = 20

const CHOOSING = 2
const SENDING = 3
const ENDED = 4

/** Repeats a request until it succeeds, `tries` times at most. After a refusal it isn't repeated. */
async function retryUntilReached<T>(request: () => Promise<T>, tries = MAX_LOST_BEATS): Promise<T> {
  try {
    return await request()
  } catch (error) {
    if (refusalOf(error) || tries <= 1) throw error
    await pause(BEAT)
    return retryUntilReached(request, tries - 1)
  }
}

/** Sends heartbeats for an upload task to the server, until the phone or the server ends the task. */
function useTaskLife(AUFTID: string, whatArrived: () => string) {
  let status: UploadTaskStatus = CHOOSING
  let isOver = false
  let lost = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  const report = (Status: UploadTaskStatus, FileCount?: number) =>
    AppUploadFileTaskUpdateStatus({ PostContent: { AUFTID, Status, FileCount } })

  function stop() {
    isOver = true
    clearTimeout(timer)
  }

  /** Ends the task. A failed report is only logged: the server notices the missing heartbeats. */
  async function giveUp() {
    if (isOver) return
    stop()
    await report(ENDED).catch(logFailure)
  }

  function breakOff(text: string) {
    if (isOver) return
    void giveUp()
    shell.toast(text)
    if (status === SENDING) shell.toast(whatArrived())
    EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  }

  function lose() {
    lost++
    if (lost > MAX_LOST_BEATS) breakOff('任务异常')
  }

  async function beat(FileCount?: number) {
    try {
      const task = await report(status, FileCount)
      lost = 0
      if (!task) breakOff('任务异常')
      else if (task.Status === ENDED) breakOff('任务终止')
    } catch (error) {
      if (refusalOf(error)) breakOff('任务异常')
      else lose()
    }
  }

  async function beatOn() {
    await beat()
    if (!isOver) timer = setTimeout(() => void beatOn(), BEAT)
  }
  void beatOn()

  return {
    isOver: () => isOver,
    stop,
    giveUp,
    breakOff,
    beginSending(count: number) {
      status = SENDING
      return beat(count)
    },
  }
}

type TaskLife = ReturnType<typeof useTaskLife>

/**
 * Asks before the back button cancels the task. If the page closes in another way, tells the server that the task has
 * ended.
 */
function guardPage({ isOver, giveUp }: TaskLife) {
  async function ask() {
    if (!(await askToConfirm('提示', '是否取消传输'))) return
    await Promise.race([giveUp(), pause(BEAT)])
    EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
  }

  function guard(event: EventRecord) {
    if (isOver()) return
    event.preventDefault()
    void ask()
  }
  useEvent(EventUtil.ENUMS.BACK_BUTTON, guard)
  shell.views.current().on('close', () => void giveUp())
}

const nameOf = (photo: AlbumPhoto, index: number) =>
  `第${index + 1}张（${formatDate(new Date(photo.CreateTime), 'MM-dd hh:mm')}拍摄）`

/**
 * Sends photos for an upload task that the server has opened. The server ends the task if the page's heartbeats stop.
 */
export function usePhotoUploadTask(AUFTID: string) {
  const progress = ref<string | null>(null)
  let arrived = 0
  const life = useTaskLife(AUFTID, () => `已上传${arrived}张照片`)
  guardPage(life)

  /** Sends the photos, and returns the names of those that have failed. */
  async function sendAll(photos: readonly AlbumPhoto[]): Promise<string[]> {
    const failed: string[] = []
    for (const [ObjIndex, photo] of photos.entries()) {
      progress.value = `正在上传${ObjIndex}/${photos.length}`
      const [file] = (await NativeUtil.uploadImgs([photo]).catch(logFailure)) ?? []
      if (life.isOver()) break
      const { Address: FileUrl = '', FileType = '' } = file ?? {}
      const PostContent = { AUFTID, Status: file ? 1 : 2, FileUrl, FileType, ObjIndex } as const
      const saveLocalTime = newSaveLocalTime()
      await retryUntilReached(() => AppUploadFileCreate({ PostContent, saveLocalTime }))
      if (file) arrived++
      else failed.push(nameOf(photo, ObjIndex))
    }
    return failed
  }

  async function send(photos: readonly AlbumPhoto[]) {
    if (progress.value !== null) return
    progress.value = ''
    try {
      await life.beginSending(photos.length)
      const failed = await sendAll(photos)
      if (life.isOver()) return
      life.stop()
      shell.toast('上传完成')
      if (failed.length)
        await NativeUI.showDialog('提示', `已上传${arrived}张。没有上传：${failed.join('、')}`, ['确定'])
      EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
    } catch (error) {
      logFailure(error)
      life.breakOff('任务异常')
    }
  }

  return { progress: readonly(progress), send }
}
