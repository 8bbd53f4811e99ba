import './phone'
import '@/style/tokens.css'
import '@/style/base.css'
import 'virtual:icon-font.css'
import { createApp } from 'vue'
import Gallery from './Gallery.vue'

createApp(Gallery).mount('#app')
