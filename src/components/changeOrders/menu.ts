import { watchEffect } from 'vue'
import { shell } from '@shell'
import { showAndLogFailure } from '@/app/errorLog'
import { EventUtil, useEvent } from '@/app/events'
import { NativeUtil } from '@/native'
import { type MenuHolder, NativeUI } from '@/native/ui'
import { runUntilDismissed } from '@/native/waiting'
import { SynergyCommandList } from '@/services/changeOrders'
import type { ShownChangeNotice } from './notice'

/** The icon "more" in the icon font. */
const MORE = '\uE738'

interface Entry {
  text: string
  run: () => unknown
}

/** Shows a menu button in the title bar as soon as there are entries. */
export function useTitleMenu(entries: () => readonly Entry[]) {
  const menu: MenuHolder = {}

  async function turn() {
    if (menu.webview) return menu.webview.close()
    await (await NativeUI.showMenuList([...entries()], 'text', true, 0, menu))?.run()
  }
  const toggle = () => void turn().catch(showAndLogFailure)

  watchEffect(() => {
    if (entries().length) NativeUtil.setMenuButton([{ content: MORE, config: { size: '20px' }, label: '更多' }])
  })
  useEvent(EventUtil.ENUMS.MENU_BUTTON, toggle)
}

async function openOrders({ EngineeringContactID }: ShownChangeNotice) {
  const orders = await runUntilDismissed(async () => (await SynergyCommandList({ EngineeringContactID })) ?? [])
  if (!orders) return
  const [only, ...others] = orders
  if (!only) shell.toast('暂无指令单')
  else if (others.length) NativeUtil.openPage('synergyCommandList', { EngineeringContactID })
  else NativeUtil.openPage('synergyCommandDetail', { ID: only.SynergyCommandID })
}

/**
 * The title menu of a notice's page. It opens the completion, if there is one, and the orders of an approved notice.
 */
export const useChangeNoticeMenu = (notice: () => ShownChangeNotice | undefined, completionPage: string) =>
  useTitleMenu(() => {
    const shown = notice()
    return [
      ...(shown?.completionID
        ? [{ text: '查看完工确认单', run: () => NativeUtil.openPage(completionPage, { ID: shown.completionID }) }]
        : []),
      ...(shown?.isIssued ? [{ text: '查看指令单', run: () => openOrders(shown) }] : []),
    ]
  })
