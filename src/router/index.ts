import { createMemoryHistory, createRouter } from 'vue-router'
import { setCurrentPagePath } from '@/app/pagePath'
import { NativeUtil } from '@/native'
import MissingView from './MissingView.vue'
import PreloadView from './PreloadView.vue'

/** Keeps its history in memory: all web views share the browser's history, which the back key uses. */
export const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { path: '/preload', name: 'preload', component: PreloadView },
    // Addresses in records may name pages that this version lacks.
    { path: '/:missing(.*)', component: MissingView },
  ],
})

/** Pages without a back button: their views have no title bar, or still wait for a page. */
const roots = new Set([
  '/',
  '/preload',
  '/login',
  '/footerNav',
  '/home',
  '/index',
  '/needHandle',
  '/report',
  '/personalCenter',
])

router.afterEach((to) => {
  setCurrentPagePath(to.path)
  document.title = typeof to.meta.title === 'string' ? to.meta.title : ''
  NativeUtil.setNativeTitleText(document.title)
  if (!roots.has(to.path)) NativeUtil.backbuttonVisible(true)
})
