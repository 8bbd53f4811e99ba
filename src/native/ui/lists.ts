import { pause } from '@/utils/pause'
import type { ListExtras } from './extras'
import { type LabelField, itemLabels } from './labels'
import { createLayerCloser, type LayerOptions, openDialogForAnswer } from './layers'

const ANSWER_KEY = '__pop_list_click_callback_'
const SHEET_GONE = 300

function openList<T extends object>(
  page: string,
  items: readonly T[],
  field: LabelField<T>,
  options?: LayerOptions,
  empty = '暂无数据',
) {
  const extras: ListExtras = { dialogContent: itemLabels(items, field), empty }
  const { layer, answer } = openDialogForAnswer(page, ANSWER_KEY, extras, options)
  return { layer, choice: answer.then((index) => items[index as number] ?? null) }
}

/** Shows a list and returns the tapped item; null when cancelled. */
export const showList = <T extends object>(
  items: readonly T[],
  labelField: LabelField<T> = 'value' as LabelField<T>,
  empty?: string,
): Promise<T | null> => openList('list', items, labelField, undefined, empty).choice

/** Shows a list that drops down from the right end of the title bar. Returns the tapped item; null when cancelled. */
export const showTitleList = <T extends object>(
  items: readonly T[],
  labelField: LabelField<T> = 'value' as LabelField<T>,
): Promise<T | null> => openList('titleList', items, labelField).choice

/** Holds the open menu of a page, so that the menu's button can close it. Empty while the menu is closed. */
export interface MenuHolder {
  webview?: { close(): Promise<void> }
}

/**
 * Shows a list as a sheet that ends `bottom` px above the bottom of the screen. Returns the tapped item once the sheet
 * has slid away; null when cancelled.
 */
export async function showMenuList<T extends object>(
  items: readonly T[],
  labelField: LabelField<T> = 'value' as LabelField<T>,
  hideCancel = false,
  bottom = 0,
  holder: MenuHolder = {},
): Promise<T | null> {
  const { layer, choice } = openList('meunList', items, labelField, { prefix: 'meun_list_webview_', bottom })
  if (hideCancel) layer.call('displayBtnHandle')
  const close = createLayerCloser(layer)
  const sheet = {
    close() {
      release()
      return close()
    },
  }
  // Clears the holder only while it holds this menu: the page may have opened the next one.
  const release = () => {
    if (holder.webview === sheet) delete holder.webview
  }
  holder.webview = sheet
  const chosen = await choice
  release()
  if (chosen) await pause(SHEET_GONE)
  return chosen
}
