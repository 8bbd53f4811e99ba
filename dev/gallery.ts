import './phone'
import '@/style/tokens.css'
import '@/style/base.css'
import 'virtual:icon-font.css'
import { createApp } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { installKeyboardClicks } from '@/app/roleKeys'
import Gallery from './Gallery.vue'

/** Components read the query of their page's route. It is empty here. */
const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: Gallery }] })

installKeyboardClicks()
createApp(Gallery).use(router).mount('#app')
