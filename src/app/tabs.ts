import type { UserInfo } from './permissions'

export interface FrameTab {
  name: string
  icon: string
  activeIcon: string
  /** The id of the web view that shows the tab's page. */
  view: string
  route: string
}

const home: FrameTab = {
  name: '首页',
  icon: 'icon-shouye-nor',
  activeIcon: 'icon-shouye-sel',
  view: 'home',
  route: 'home',
}
const workbench: FrameTab = {
  name: '工作台',
  icon: 'icon-gongzuotai-nor',
  activeIcon: 'icon-gongzuotai_sel',
  view: 'console',
  route: 'index',
}
const needHandle: FrameTab = {
  name: '待办',
  icon: 'icon-daiban_nor',
  activeIcon: 'icon-daiban_sel',
  view: 'needHandle',
  route: 'needHandle',
}
const report: FrameTab = {
  name: '报表',
  icon: 'icon-baobiao_nor',
  activeIcon: 'icon-baobiao_sel',
  view: 'report',
  route: 'report',
}
const me: FrameTab = {
  name: '我',
  icon: 'icon-wode_nor',
  activeIcon: 'icon-wode_sel',
  view: 'personalCenter',
  route: 'personalCenter',
}

export const tabsForPermission = (permission?: Partial<UserInfo['permission']>): FrameTab[] => [
  ...(permission?.home ? [home] : []),
  workbench,
  needHandle,
  ...(permission?.report ? [report] : []),
  me,
]
