import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { isConfirmed } from '@/native/confirming'
import { Utils } from '@/utils'

const isPicture = async (path: string) => (await shell.files.read(path))?.type.startsWith('image/')

/** Asks whether a picture of the web is to be kept in the phone's gallery. */
export async function offerSaving(layers: readonly string[] = []) {
  const [address = ''] = layers
  if (layers.length !== 1 || !address.startsWith('http')) return
  if (shell.network.type() === 'none') return shell.toast('当前无可用网络')
  if (!(await isConfirmed('保存照片', '是否保存该照片'))) return
  const {
    success: [picture],
  } = await NativeUtil.download(address)
  const saved =
    picture &&
    (await isPicture(picture.file)) &&
    (await shell.handOver(picture.file, Utils.decodePathFileInfo(address).fullName))
  shell.toast(saved ? '已保存到手机相册' : '下载失败！')
}
