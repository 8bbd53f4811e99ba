import { ref } from 'vue'
import { shell } from '@shell'
import { EventUtil, useEvent } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { downloadHousePictures, readHousePictureAddresses } from '@/services/houseProblems'
import { BACKGROUND_DOWNLOAD_KEY } from './downloadPages'

type Problems = Parameters<typeof readHousePictureAddresses>[0]

interface Texts {
  /** The message when there are no pictures to download. */
  noProblem?: string
  /** Label of failures in the error log. */
  line: string
}

/** Downloads the pictures of problems, then closes the page. If the user goes back meanwhile, the page only hides. */
export function useHousePictureDownload({ noProblem = '未找到需要下载图片的问题', line }: Texts) {
  const { call, parent } = useQuery({ call: 'text', parent: 'text' })
  const own = shell.views.current()
  const isRunning = ref(false)
  /** In percent, as text. */
  const progress = ref('0')

  /** Closes the page. Also forgets the background download, which would otherwise keep the user from a new one. */
  function close() {
    NativeUtil.session(BACKGROUND_DOWNLOAD_KEY, null)
    if (own.visible) own.close()
    else own.close('none')
  }

  async function fetch(problems: Problems): Promise<string> {
    const addresses = await readHousePictureAddresses(problems)
    if (!addresses.length) return noProblem
    const missing = await downloadHousePictures(addresses, (percent) => {
      progress.value = percent.toFixed(2)
    })
    // Shows 100% even if the phone already had all pictures, and no progress was reported.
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
    NativeUtil.session(BACKGROUND_DOWNLOAD_KEY, own.id)
    shell.toast('正在后台下载')
    own.hide('pop-out')
  })

  return { isRunning, progress, start }
}
