import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { isConfirmed } from '@/native/confirming'
import { Utils } from '@/utils'

const isPicture = async (path: string) => (await shell.files.read(path))?.type.startsWith('image/')

/** Asks whether a picture of the web is to be kept in the phone's gallery. */
export async function offerSaving(layers: readonly string[] = []) {
  const [address = ''] = layers
  if (layers.length !== 1 || !address.startsWith('http')) return
  if (shell.network.type() === 'none') return shell.toast('当前无可用网络')
  if (!await isConfirmed('保存照片', '是否保存该照片')) return
  const { fullName } = Utils.decodePathFileInfo(address)
  const path = `_downloads/${fullName}`
  const status = await shell.transfers.download(address, path).catch(logFailure)
  const saved = status === 200 && await isPicture(path) && await shell.handOver(path, fullName)
  shell.toast(saved ? '已保存到手机相册' : '下载失败！')
}
