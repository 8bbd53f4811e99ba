import { shell } from '@shell'
import { NativeUtil } from '@/native'
import { NativeUI } from '@/native/ui'

/** The session key for the id of the hidden view that continues a download. */
export const BACKGROUND_DOWNLOAD_KEY = 'downViewID'

const pages = [
  { value: '按房间下载', route: 'customerProblemsDownloadOfRoom' },
  { value: '按楼栋下载', route: 'customerProblemsDownloadImages' },
  { value: '全部下载（时间较长）', route: 'customerProblemsDownloadImagesAll' },
]

/** Lets the user choose which photos to download. If a download is running in the background, shows its page. */
export async function chooseHousePictureDownload(query: { call: string; parent: string; ProID: string }) {
  const page = await NativeUI.showList(pages)
  if (!page) return
  const id = NativeUtil.session<string>(BACKGROUND_DOWNLOAD_KEY)
  if (id) shell.toast('已有下载任务正在进行')
  const view = id ? shell.views.find(id) : null
  if (view && !view.closed) view.show('pop-in')
  else NativeUtil.openPage(page.route, query)
}
