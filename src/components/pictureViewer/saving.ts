import { shell } from '@shell'
import { NativeUI } from '@/native/ui'
import { Utils } from '@/utils'

const CONFIRMED = 1

const isPicture = async (path: string) => (await shell.files.read(path))?.type.startsWith('image/')

/** Asks whether a picture of the web is to be kept in the phone's gallery. */
export async function offerSaving(layers: readonly string[] = []) {
  const [address = ''] = layers
  if (layers.length !== 1 || !address.startsWith('http')) return
  if (shell.network.type() === 'none') return shell.toast('当前无可用网络')
  if (await NativeUI.showDialog('保存照片', '是否保存该照片', ['取消', '确定']) !== CONFIRMED) return
  const { fullName } = Utils.decodePathFileInfo(address)
  const path = `_downloads/${fullName}`
  const saved = await shell.transfers.download(address, path) === 200 && await isPicture(path) && await shell.handOver(path, fullName)
  shell.toast(saved ? '已保存到手机相册' : '下载失败！')
}
