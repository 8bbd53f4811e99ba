import { ref } from 'vue'
import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { signedInUser } from '@/app/permissions'
import { NativeUtil } from '@/native'
import { isCancelledError } from '@/native/photos/saving'
import { uploadAddress } from '@/native/transfers'
import { NativeUI } from '@/native/ui'
import { UpdateAccount } from '@/services/account'

/** The user's record and the address of his head picture, which is empty if there is none or it can't be loaded. */
export function useOwnHeadPicture() {
  const user = ref(signedInUser())
  const headUrl = ref('')

  async function refresh() {
    const HeadImg = user.value?.HeadImg ?? ''
    const found =
      HeadImg && (await NativeUtil.bindImageSoure({ HeadImg }, 'HeadImg', HeadImg, true, '', HeadImg).catch(() => ''))
    // Ignores the result if the user has replaced the picture meanwhile.
    if ((user.value?.HeadImg ?? '') === HeadImg) headUrl.value = found
  }

  async function send(path: string) {
    const {
      PostContent: [file],
    } = await NativeUtil.upload(uploadAddress('FileUpload'), path)
    if (!file) throw new Error('The server has kept no picture')
    await UpdateAccount({ headimg: file.Address })
    if (user.value) user.value.HeadImg = file.Address
    // The next start of the application takes the picture's address from this record.
    NativeUtil.storage('UserInfo', { ...NativeUtil.storage<object>('UserInfo'), HeadImg: file.Address })
    // This local copy is optional: without it the picture is downloaded again.
    await NativeUtil.saveImageSource(path, file.Address, true).catch(() => undefined)
    await refresh()
  }

  async function replace() {
    const [picture] = await NativeUtil.OpenAlbum(false).catch((error: unknown) => {
      if (isCancelledError(error)) return []
      throw error
    })
    if (!picture) return
    const waiting = NativeUI.showWaiting('', false)
    try {
      await send(picture.target)
      shell.toast('替换头像成功')
    } catch (error) {
      shell.toast('替换头像失败')
      logFailure(error, '99')
    } finally {
      await waiting.close()
    }
  }

  return { user, headUrl, refresh, replace }
}
