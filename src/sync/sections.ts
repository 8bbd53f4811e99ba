/** The parts of a full synchronisation, in the order in which they run. */
export const syncSections = {
  updata: { title: '上传本地数据', desc: '问题、问题记录、工序、形象进度、设计巡检' },
  projectList: { title: '同步项目列表', desc: '用户拥有数据权限的项目' },
  business: { title: '业务管理', desc: '检查项、验收要点、专业设置' },
  basicsData: { title: '同步项目基础数据', desc: '总标段、分包单位、楼栋、楼层等' },
  batch: { title: '批次', desc: '检查批次、巡检批次' },
  checkProblem: { title: '检查问题', desc: '问题下载' },
  procedure: { title: '工序验收', desc: '工序楼栋状态信息、验收信息' },
  measuredRealQuantity: { title: '实测实量', desc: '实测实量数据' },
  designChecking: { title: '设计巡检', desc: '设计巡检数据' },
  downloadPic: { title: '下载图片', desc: '楼层房间平面图、问题图片、工序图片等' },
} as const

export type SyncSectionKey = keyof typeof syncSections
