import 'vant/es/toast/style/index'
import { showToast } from 'vant/es'
import { memoryPhone } from '../tests/support/memoryPhone'

/** Replaces the phone's shell, without which the gallery runs. Toasts appear on the gallery's page. */
const connect = () => ({ ...memoryPhone.connect(), toast: (text: string) => void showToast(text) })

Object.assign(window, { phone: { connect } })
