import type { Component } from 'vue'
import { logHandledError } from '@/utils'
import FooterNav from '@/view/footerNav.vue'
import FailedView from './FailedView.vue'
import { pageLoaders } from './files'

type Loader = () => Promise<Component>

const loaders: Record<string, Loader> = {
  ...pageLoaders,
  // Always loaded: without the tab frame, no message about a page that failed to load could be shown.
  '../view/footerNav.vue': () => Promise.resolve(FooterNav),
}

/** Loads the page of a file under src/view. If that fails, returns a page that tells the user. */
export async function loadPageComponent(file: string): Promise<Component> {
  try {
    return await loaders[file]!()
  } catch (error) {
    logHandledError(error, file)
    return FailedView
  }
}
