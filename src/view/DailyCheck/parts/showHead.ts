import { shell } from '@shell'
import { openPictures } from '@/services/openFile'

/** The whole picture of a worker, where he has one. */
export function showHead({ HeadImgPath }: { HeadImgPath: string }) {
  if (!HeadImgPath) return shell.toast('未上传头像')
  openPictures([HeadImgPath], { index: 0 }, 's_picture_list')
}
