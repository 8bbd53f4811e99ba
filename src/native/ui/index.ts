import { showMenuList, showList, showTitleList } from './lists'
import { showOffice } from './office'
import { showDialog, showInput, showInputModal } from './questions'
import { showVideoMonitor } from './video'
import { closeWating, showWaiting } from './waiting'
import { createWatermarkMask } from './watermarkMask'

/** What pages lay over themselves, each in a web view of its own. */
export const NativeUI = {
  showWaiting,
  closeWating,
  showDialog,
  showInput,
  showInputModal,
  showList,
  showTitleList,
  showMenuList,
  showOffice,
  showVideoMonitor,
  createWatermarkMask,
}

export type { MenuHolder } from './lists'
export type { WaitingHandle } from './waiting'
