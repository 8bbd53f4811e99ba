import { ref } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { fetchHousePictures, picturesOf } from '@/services/houseProblems'
import { BACKGROUND } from './downloadPages'

type Problems = Parameters<typeof picturesOf>[0]

interface Texts {
  /** Where nobody has to rectify anything. */
  noProblem?: string
  /** For the error log. */
  line: string
}

/** Fetches the photos of some problems. Left meanwhile, the page goes on out of sight; in the end it closes. */
export function useHouseDownload({ noProblem = '未找到需要下载图片的问题', line }: Texts) {
  const { call, parent } = useQuery({ call: 'text', parent: 'text' })
  const own = shell.views.current()
  const isRunning = ref(false)
  /** With two decimals, once something has come. */
  const progress = ref('0')

  /** Nobody is led back to a page that has closed: to this one, or to one that ended without a word. */
  function close() {
    NativeUtil.session(BACKGROUND, null)
    if (own.visible) own.close()
    else own.close('none')
  }

  async function fetch(problems: Problems): Promise<string> {
    const addresses = await picturesOf(problems)
    if (!addresses.length) return noProblem
    const missing = await fetchHousePictures(addresses, (percent) => {
      progress.value = percent.toFixed(2)
    })
    // Where everything is on the phone already, nothing was reported.
    progress.value = '100'
    if (parent && call) NativeUtil.triggerIn(parent, call)
    return missing ? `${missing}张图片未能下载，请稍后再试` : '图片下载完成'
  }

  async function start(problems: Problems) {
    if (isRunning.value) return
    isRunning.value = true
    try {
      shell.toast(await fetch(problems))
    } catch (error) {
      shell.toast('下载失败')
      logFailure(error, line)
    }
    isRunning.value = false
    close()
  }

  useEvent(EventUtil.ENUMS.BACK_BUTTON, (event) => {
    event.preventDefault()
    if (!isRunning.value) return close()
    NativeUtil.session(BACKGROUND, own.id)
    shell.toast('正在后台下载')
    own.hide('pop-out')
  })

  return { isRunning, progress, start }
}
