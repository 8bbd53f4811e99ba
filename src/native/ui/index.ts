import { showMenuList, showList, showTitleList } from './lists'
import { showOffice } from './office'
import { showDialog, showInput, showInputModal } from './questions'
import { showVideoMonitor } from './video'
import { closeWating, showWaiting } from './waiting'
import { createWatermarkMask } from './watermarkMask'

/** Dialogs, lists and other things that pages show over themselves. */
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
