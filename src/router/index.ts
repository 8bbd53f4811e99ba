import { createMemoryHistory, createRouter } from 'vue-router'
import { setPagePath } from '@/app/pagePath'
import { NativeUtil } from '@/native'
import MissingView from './MissingView.vue'
import PreloadView from './PreloadView.vue'

/** The history stays in memory: web views share the browser's, which belongs to the back key. */
export const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { path: '/preload', name: 'preload', component: PreloadView },
    // Records may lead to pages that this version lacks.
    { path: '/:missing(.*)', component: MissingView },
  ],
})

/** From these no way leads back; their web views have no title bar, or wait for their page. */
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
  setPagePath(to.path)
  document.title = typeof to.meta.title === 'string' ? to.meta.title : ''
  NativeUtil.setNativeTitleText(document.title)
  if (!roots.has(to.path)) NativeUtil.backbuttonVisible(true)
})
