import type { Component } from 'vue'
import { Utils } from '@/utils'
import FooterNav from '@/view/footerNav.vue'
import FailedView from './FailedView.vue'
import { files } from './files'

type Loader = () => Promise<Component>

const loaders: Record<string, Loader> = {
  ...files,
  // Without the frame there would be no place to say that a page hasn't come.
  '../view/footerNav.vue': () => Promise.resolve(FooterNav),
}

/** The view of a file under src/view, or what tells the user why there is none. */
export async function loadView(file: string): Promise<Component> {
  try {
    return await loaders[file]!()
  } catch (error) {
    Utils.showErrorTips(error, file)
    return FailedView
  }
}
