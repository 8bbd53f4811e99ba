import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { askToConfirm } from '@/native/confirming'
import { Utils } from '@/utils'

const isPicture = async (path: string) => (await shell.files.read(path))?.type.startsWith('image/')

/**
 * Asks the user whether to save an online picture in the phone's gallery, and saves it. Does nothing for pictures of
 * the phone, or with several layers.
 */
export async function offerToSavePicture(layers: readonly string[] = []) {
  const [address = ''] = layers
  if (layers.length !== 1 || !address.startsWith('http')) return
  if (shell.network.type() === 'none') return shell.toast('当前无可用网络')
  if (!(await askToConfirm('保存照片', '是否保存该照片'))) return
  const {
    success: [picture],
  } = await NativeUtil.download(address)
  const saved =
    picture &&
    (await isPicture(picture.file)) &&
    (await shell.exportFile(picture.file, Utils.decodePathFileInfo(address).fullName))
  shell.toast(saved ? '已保存到手机相册' : '下载失败！')
}
