import { pause } from '@/utils/pause'
import type { ListExtras } from './extras'
import { type LabelField, labels } from './labels'
import { layerCloser, type LayerOptions, openQuestion } from './layers'

const ANSWER_KEY = '__pop_list_click_callback_'
const SHEET_GONE = 300

function openList<T extends object>(
  page: string,
  items: readonly T[],
  field: LabelField<T>,
  options?: LayerOptions,
  empty = '暂无数据',
) {
  const extras: ListExtras = { dialogContent: labels(items, field), empty }
  const { layer, answer } = openQuestion(page, ANSWER_KEY, extras, options)
  return { layer, choice: answer.then((index) => items[index as number] ?? null) }
}

/** Answers the tapped item; null when cancelled. */
export const showList = <T extends object>(
  items: readonly T[],
  labelField: LabelField<T> = 'value' as LabelField<T>,
  empty?: string,
): Promise<T | null> => openList('list', items, labelField, undefined, empty).choice

/** The same, dropping down under the right end of the title bar. */
export const showTitleList = <T extends object>(
  items: readonly T[],
  labelField: LabelField<T> = 'value' as LabelField<T>,
): Promise<T | null> => openList('titleList', items, labelField).choice

/** A page keeps one for its menu: while `webview` is set, the menu is open, and the menu's button closes it. */
export interface MenuHolder {
  webview?: { close(): Promise<void> }
}

/** The same, as a sheet that ends `bottom` px above the bottom of the screen; it answers when it has slid away. */
export async function showMenuList<T extends object>(
  items: readonly T[],
  labelField: LabelField<T> = 'value' as LabelField<T>,
  hideCancel = false,
  bottom = 0,
  holder: MenuHolder = {},
): Promise<T | null> {
  const { layer, choice } = openList('meunList', items, labelField, { prefix: 'meun_list_webview_', bottom })
  if (hideCancel) layer.call('displayBtnHandle')
  const close = layerCloser(layer)
  const sheet = {
    close() {
      release()
      return close()
    },
  }
  // By the time an answer comes, the holder may hold the page's next menu.
  const release = () => {
    if (holder.webview === sheet) delete holder.webview
  }
  holder.webview = sheet
  const chosen = await choice
  release()
  if (chosen) await pause(SHEET_GONE)
  return chosen
}
