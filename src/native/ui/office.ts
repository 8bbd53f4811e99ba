import { shell } from '@shell'
import { WHITE } from '@/style/colors'
import { createUniqueId } from './layers'
import { createOutsidePageBar } from './outsideStrip'
import { showWaiting } from './waiting'

const BUTTON = 44

/**
 * Shows an office document in the online viewer, which loads it from its public address. If the settings name no
 * viewer, opens the address outside the application.
 */
export function showOffice(address: string) {
  if (shell.network.type() === 'none') return shell.toast('当前无可用网络')
  const { officeViewer, server } = shell.settings
  if (!officeViewer) return shell.openOutside(address)
  const service = officeViewer.startsWith('/') ? server + officeViewer : officeViewer
  const viewer = shell.views.create({
    id: `office_webview_${createUniqueId()}`,
    address: `${service}/op/view.aspx?src=${encodeURIComponent(address)}`,
    style: { background: WHITE },
    layer: true,
  })
  const waiting = showWaiting()
  viewer.on('loaded', () => {
    viewer.show('pop-in')
    void waiting.close()
  })
  // Closing the waiting layer also gives up the document that is still loading.
  waiting.onClose(() => {
    if (!viewer.visible) viewer.close('none')
  })
  viewer.addNativeView(createOutsidePageBar(0))
  viewer.addNativeView({
    id: `office_backbutton_${Date.now()}`,
    box: { left: `calc(50% - ${BUTTON / 2}px)`, top: `calc(100% - ${BUTTON + 10}px)`, width: BUTTON, height: BUTTON },
    label: '关闭',
    closesWebView: true,
    drawings: [
      { kind: 'rectangle', color: 'rgba(0,0,0,0.6)', radius: '50px' },
      { kind: 'text', text: '\uE604', color: WHITE, family: 'iconfont' },
    ],
  })
}
