import 'vant/es/toast/style/index'
import { showToast } from 'vant/es'
import { memoryPhone } from '../tests/support/memoryPhone'

/** The components run without the phone's shell; what they tell the user shows on this page. */
const connect = () => ({ ...memoryPhone.connect(), toast: (text: string) => void showToast(text) })

Object.assign(window, { phone: { connect } })
