import '@/style/tokens.css'
import '@/style/base.css'
import 'virtual:icon-font.css'
import { createApp } from 'vue'
import { DBUtils } from '@/db'
import { exposeHandOver } from '@/router/handOver'
import App from './App.vue'
import { installGlobals } from './globals'
import { exposeLoginEnd, returnToLogin } from './loginEnd'
import { installRequestLayer } from './request'
import { startUp } from './startUp'

installGlobals()
exposeHandOver()
exposeLoginEnd()
installRequestLayer({ returnToLogin })
void DBUtils.openDatabase('zelmora', '')

// In a task of its own: this one has run the code of a whole view, and others may be waiting for their turn.
setTimeout(() => startUp(createApp(App)))
