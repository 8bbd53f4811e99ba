import '@/style/tokens.css'
import '@/style/base.css'
import 'virtual:icon-font.css'
import { createApp } from 'vue'
import { DBUtils } from '@/db'
import { exposeRouteHandOver } from '@/router/handOver'
import App from './App.vue'
import { installGlobals } from './globals'
import { exposeLoginEndHandlers, returnToLogin } from './loginEnd'
import { installRequestLayer } from './request'
import { startUp } from './startUp'

installGlobals()
exposeRouteHandOver()
exposeLoginEndHandlers()
installRequestLayer({ returnToLogin })
void DBUtils.openDatabase('zelmora', '')

// Starts in a new task: all web views share one thread, and others may be waiting for it.
setTimeout(() => startUp(createApp(App)))
