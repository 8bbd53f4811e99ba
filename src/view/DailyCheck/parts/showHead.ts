import { shell } from '@shell'
import { openPictures } from '@/services/openFile'

/** Opens the worker's full picture, or says that he has none. */
export function openWorkerPicture({ HeadImgPath }: { HeadImgPath: string }) {
  if (!HeadImgPath) return shell.toast('未上传头像')
  openPictures([HeadImgPath], { index: 0 }, 's_picture_list')
}
