import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { noteLeftEntries } from '@/components/form/keptEntry'
import { NativeUtil } from '@/native'
import { rescuePhotos } from '@/native/photos/album'
import { NativeUI } from '@/native/ui'
import { pause } from '@/utils/pause'

const LOOK = 1
const REPEAT = 200

async function untilInSight() {
  while (!shell.views.current().visible) await pause(REPEAT)
}

/** Tells of what somebody had entered when the phone stopped, once the workbench is in sight: it waits in its form, or in the album. */
export async function tellRescued() {
  const hasEntries = await noteLeftEntries().catch(logFailure)
  const count = await rescuePhotos()
  if (count) {
    await untilInSight()
    const text = `上次有${count}张照片还没有保存，已放入“APP相册”`
    if ((await NativeUI.showDialog('提示', text, ['知道了', '去查看'])) === LOOK) NativeUtil.openPage('photos')
  }
  if (!hasEntries) return
  await untilInSight()
  await NativeUI.showDialog('提示', '上次填写的内容还没有提交，再次打开原来的页面就能继续填写', ['知道了'])
}
