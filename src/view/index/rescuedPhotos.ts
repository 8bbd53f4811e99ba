import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { moveUnsavedPhotosToAlbum } from '@/native/photos/album'
import { NativeUI } from '@/native/ui'
import { pause } from '@/utils/pause'

const LOOK = 1
const REPEAT = 200

/**
 * Moves unsaved photos to the album if their page was still open when the application last ended. Tells the user once
 * the workbench is in sight.
 */
export async function moveUnsavedPhotosAndTellUser() {
  const count = await moveUnsavedPhotosToAlbum()
  if (!count) return
  while (!shell.views.current().visible) await pause(REPEAT)
  const text = `上次有${count}张照片还没有保存，已放入“APP相册”`
  if ((await NativeUI.showDialog('提示', text, ['知道了', '去查看'])) === LOOK) NativeUtil.openPage('photos')
}
