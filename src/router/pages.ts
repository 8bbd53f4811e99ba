/** The route, the title of its bar (none: the page sets it), and its page file where that is not the route's name. */
export type PageRow = readonly [route: string, title?: string, page?: string]

/** Every screen of the application, by the folder of its page under src/view. */
export const pages: Record<string, readonly PageRow[]> = {
  '': [
    ['/', '工作台', 'index'], ['index', '工作台'], ['needHandle', '待办'], ['report', '报表'], ['personalCenter', '我的'],
    ['footerNav', '底部'], ['pictureView', '查看图片'], ['homeMap', '运营地图', 'home'],
  ],
  login: [['login', '登录'], ['forget', '忘记密码']],
  home: [
    ['home', '首页', 'selectMoreProject'], ['selectArea', '选择地区'], ['projectPortal', ''],
    ['constructionProjectPortal', ''], ['mainConstructionSchedule', ''], ['acceptancePhotoDetail', ''],
    ['acceptancePhotoList', ''],
  ],
  console: [
    ['console/synchronization', '数据同步'], ['console/selectProject', '选择项目'], ['console/onLineSelectProject', '选择项目'],
    ['console/noticeDetail', ''], ['console/messageList', '消息'], ['console/QRcodeScan', '扫一扫', 'qrcode'],
    ['console/integralRanking', ' '], ['console/integralScoringRules', '计分规则'], ['console/integralReport', '积分报表'],
    ['console/integralDetail', '积分报表'],
  ],
  FieldInspection: [
    ['fieldInspection', '日常检查', 'index'], ['batchList', '检查批次'], ['batchAdd', ' '], ['batchDetail', '检查批次详情'],
    ['checkProblemAdd', '新增问题'], ['checkProblemDetail', '问题记录'], ['problemCommunicate'],
    ['problemChildCommit', undefined, 'childCommit'], ['transferProblem', '问题转派'], ['assignProblem', '问题指派'],
    ['changeRectificationDate', '调整整改期限'], ['problemPage', '选择问题描述'], ['companyPage', '选择责任单位'],
    ['markerPage', '平面图标记'], ['checkItemPage', '选择检查项'], ['selectPosition', '选择部位'],
  ],
  PeopleSelect: [['peopleSelect'], ['onlinePeopleSelect', '选择项目']],
  ProcessAcceptance: [['selectParts', '选择部位'], ['selectTree', '选择工序'], ['progressSummary', '进度汇总']],
  'ProcessAcceptance/Acceptance': [
    ['acceptance', ''], ['onlineAcceptance', ''], ['againAssignList', '重选验收人'], ['acceptanceIndex', '工序验收'],
    ['acceptanceLog', '验收日志'],
  ],
  cameraDoodle: [['cameraDoodle', '编辑相片', 'index']],
  'ToDo/ProjectProblems': [
    ['projectProblems', ''], ['projectProblemsDetail', '问题记录'], ['projectProblemsCommunicate'],
  ],
  'ToDo/AcceptanceList': [['acceptanceList', '工序验收'], ['onlineAcceptanceList', '我已申报的工序']],
  DraftList: [['draftList', '草稿', 'index']],
  'ToDo/Material': [['materialAwait', '材料验收', 'index']],
  'ToDo/CheckProblem': [['checkProblem', '日常检查', 'index']],
  ProgressManagement: [
    ['progressManagement', '进度计划', 'index'], ['progressPlan', ' ', 'plan'], ['progressDetail', '进度详情', 'detail'],
    ['progressReport', '进度汇报', 'report'], ['progressReview', ' ', 'review'], ['progressTodoList', '进度计划', 'todoList'],
  ],
  PeopleCenterPage: [
    ['productFeedback', '产品反馈'], ['setting', '设置'], ['aboutMe', '关于我们'], ['changePassword', '修改密码'],
    ['checkVersion', '版本更新'], ['shareQRCode', '分享二维码'],
  ],
  SpecialInspection: [
    ['specialInspection', '专项检查', 'index'], ['inspectionDetail', '检查项详情', 'detail'],
    ['inspectionBatchList', '巡检批次', 'batchList'], ['inspectionBatchAdd', ' ', 'batchAdd'],
    ['inspectionBatchDetail', '巡检批次详情', 'batchDetail'], ['inspectionProblemAdd', '新增问题', 'problemAdd'],
    ['inspectionProblemList', '专项检查问题记录', 'problemList'],
  ],
  ReportView: [
    ['reportProgress', ' ', 'progress'], ['measureGroup', '集团-实测实量'], ['measureRegion', ' '],
    ['checkProblemGroup', '集团-日常检查', 'checkGroup'], ['checkProblemRegion', ' ', 'checkRegion'],
    ['procedureGroup', '集团-工序验收'], ['procedureRegion', ' '], ['progressGroup', '集团-进度管理'],
    ['materialGroup', '集团-材料验收'], ['materialRegion', ' '], ['riskEarlyWarning', '风险预警'], ['inWorkGroup', '集团-到岗情况'],
    ['inWorkRegion', ' '], ['inWorkProject', ' '],
  ],
  MaterialAcceptance: [
    ['materialAcceptanceList', '材料验收', 'list'], ['materialAcceptanceAdd', '新增材料进场申请', 'add'],
    ['addMaterialAcceptanceItem', '新增材料明细', 'addMaterialItem'], ['materialClassification', '材料分类'],
    ['materialAcceptanceDetail', '材料验收详情', 'detail'], ['materialAcceptanceEdit', '编辑材料进场申请', 'add'],
    ['materialAcceptanceChildCommit', '材料验收-提交', 'childCommit'],
    ['materialAcceptanceSampleList', '材料封样', 'sampleList'], ['materialAcceptanceSampleAdd', '新增材料封样', 'sampleAdd'],
    ['materialAcceptanceSampleDetail', '材料封样', 'sampleDetail'],
    ['materialAcceptanceSampleEdit', '修改材料封样', 'sampleAdd'], ['materialAcceptanceMakeUp', '选择相关人员', 'makeUp'],
  ],
  MeasuredRealQuantity: [
    ['selectQuantityParts', '选择部位'], ['realQuantity', ''], ['onlineRealQuantity', ' '],
    ['measuredRealQuantityIndex', '实测实量', 'index'], ['photoRealQuantity', ' '],
    ['realQuantityCheckProblemAdd', '新增问题', 'RealQuantityCheckProblemAdd'],
  ],
  'MeasuredRealQuantity/SummaryStatistics': [
    ['summaryStatistics', ''], ['onlineSummaryStatistics', ''], ['onlineFloorSummaryStatistics', ''],
  ],
  DocumentManagement: [['documentManagement', '文档管理'], ['pdfVIew', 'PDF文档预览']],
  ImageProgress: [
    ['imageProgress', '进度上报', 'index'], ['imageProgressSettingPoint', ' ', 'settingPoint'],
    ['imageProgressReport', '形象进度上报', 'report'],
  ],
  'ToDo/SpecialCheckAboutMe': [
    ['specialCheckBatchList', '与我相关专项检查', 'batchList'], ['specialCheckProblemList', ' ', 'problemList'],
    ['specialCheckAssign', '问题指派', 'assign'], ['specialCheckBatchDetail', '巡检批次详情', 'batchDetail'],
  ],
  WorkloadCount: [['workloadCount', ' ', 'index']],
  AhomeA: [['ahomeA', '一户一档'], ['ahomeADetail', '']],
  'ToDo/CompanySpecialCheck': [['companySpecialCheckBatchList', '公司专项检查', 'batchList']],
  'ToDo/CustomerProblems': [
    ['customerProblems', '验房问题', 'index'], ['customerProblemsDetail', '问题记录', 'detail'],
    ['customerProblemsDownloadImages', '下载照片', 'downloadImages'],
    ['customerProblemsDownloadOfRoom', '下载照片', 'downloadOfRoom'],
    ['customerProblemsDownloadImagesAll', '下载照片', 'downloadImagesAll'],
    ['customerProblemsCommunicate', ' ', 'communicate'], ['customerProblemsOnLine', ' ', 'onLine'],
  ],
  PileFoundation: [
    ['pileFoundation', '桩基验收', 'index'], ['pileFoundationImgList', '选择桩基施工图', 'imgList'],
    ['pileFoundationAcceptance', '桩基验收', 'acceptance'], ['pileFoundationDetail', '桩基验收详情', 'detail'],
  ],
  Visa: [
    ['visaIndex', '现场签证'], ['projectContactDetail', '增减通知单详情'], ['communicate'], ['addProjectContact', '新增增减通知单'],
    ['addProjectComplete', '新增签证确认单'], ['selectContract', '选择合同'], ['selectProjectContact', '选择工程联系单'],
    ['projectCompleteDetail', '签证确认单详情'], ['completeItemList', '工程量清单'], ['synergyCommandList', '指令单列表'],
    ['synergyCommandDetail', '指令单详情'], ['selectRelatedMajors'],
  ],
  DesignChanges: [
    ['designChangesIndex', '设计变更'], ['addDesignChangesContact', '新增工程联系单'], ['addDesignChangesComplete', '新增完工确认单'],
    ['designChangesContactDetail', '工程联系单详情'], ['designChangesCompleteDetail', '完工确认单详情'],
  ],
  OutputValuePayment: [
    ['outputValuePayment', '产值及付款申请', 'index'], ['outputValuePaymentAdd', '新增产值及付款申请', 'add'],
    ['outputValuePaymentEdit', '编辑产值及付款申请', 'add'], ['outputValuePaymentDetail', '产值及付款申请详情', 'detail'],
    ['outputValuePaymentDeductionList', '选择扣款明细', 'deductionList'],
  ],
  common: [
    ['selectContractList', '选择合同', 'contractList'],
    ['selectEngineeringContactList', '选择相关合同变更', 'engineeringContactList'],
    ['selectPileRecordList', '选择桩基申报记录', 'pileRecordList'],
  ],
  'ToDo/BusinessApproval': [['businessApproval', '业务审批', 'index']],
  ContractSettlement: [
    ['contractSettlementIndex', '合同结算', 'index'], ['contractSettlementAdd', '新增合同结算', 'add'],
    ['contractSettlementDetail', '合同结算详情', 'detail'],
  ],
  InvoiceRegister: [
    ['invoiceRegister', '发票登记', 'index'], ['invoiceRegisterAdd', '发票登记', 'add'],
    ['invoiceRegisterDetail', '发票详情', 'detail'], ['invoiceDetails'],
  ],
  PilingApply: [
    ['pilingApply', '打桩申报', 'index'], ['pilingApplyDetail', '打桩记录详情', 'detail'],
    ['pilingApplyPileDetail', '桩基信息详情', 'pileDetail'], ['pilingApplyAdd', '打桩记录申报', 'add'],
    ['pilingApplyEdit', '打桩记录编辑', 'add'], ['pilingApplyPileAdd', '桩基信息编辑', 'pileAdd'],
    ['pilingApplyPileList', '选择桩基验收记录', 'pileList'],
  ],
  DesignChecking: [
    ['designInspectionBatch', '巡检批次'], ['designInspectionBatchDetail', '巡检批次详情'], ['designInspection', '设计巡检'],
    ['dsProblemAdd', '新增问题'], ['dsProblemDetail', '问题详情'], ['dsProblemCommunicate'],
    ['selectInspectionCheckList', '选择检查项', 'selectList'], ['selectPositionCheckList', '选择部位'],
    ['dsSummaryStatistics', '数据汇总'], ['companyDesignInspection', '公司设计巡检'], ['companyDsList', ''],
    ['companyDsDetail', '巡检批次详情'], ['dsProblemsAssigned', '问题指派'],
  ],
  'ToDo/DesignChecking': [['designCheckingIndex', '设计巡检', 'index']],
  VideoMonitor: [['videoMonitor', '视频监控', 'index']],
  VideoMonitorYSY: [['videoMonitorYSY', '视频监控', 'index'], ['videoMonitorYSYDetail', '视频监控', 'detail']],
  'ToDo/ProjectAcceptances': [['projectAcceptancesIndex', undefined, 'index']],
  FoundationDitchMonitor: [
    ['foundationDitchMonitorPlan', '监测方案', 'plan'], ['foundationDitchMonitorDetail', '基坑监测详情', 'detail'],
    ['foundationDitchMonitorChildCommit', ' ', 'childCommit'],
  ],
  'ToDo/FoundationDitchMonitor': [['foundationDitchMonitor', '基坑监测', 'index']],
  LookBoard: [['dsLookBoard', '设计巡检'], ['dsLookBoardRegion', '']],
  School: [
    ['schoolmyCourse', '我的课堂', 'myCourse'], ['schoolstudyCourse', ' ', 'studyCourse'],
    ['schoolComment', '发表评论', 'comment'], ['schoolMyExam', '我的考试', 'myExam'], ['schoolOnlineExam', ' ', 'onlineExam'],
  ],
  DailyCheck: [
    ['dailyCheckIndex', '日常检测', 'index'], ['dailyCheckIndexTemp', '日常检测', 'indexTemp'],
    ['dailyCheckPeopleRegister', '人员登记', 'peopleRegister'], ['dailyCheckDetail', '人员信息', 'detail'],
    ['dailyCheckRecord', '体温检测记录', 'checkRecord'],
  ],
  EpidemicPreventionMaterials: [['epmIndex', '防疫物资', 'index'], ['epmDetail', '添加盘点', 'detail']],
  DailyDisinfection: [['dailyDisinfectionIndex', '日常消杀', 'index']],
  StationManagement: [
    ['stationManagementIndex', '旁站管理', 'index'], ['selectStationTree', '选择旁站项'], ['selectStationParts', '选择部位'],
    ['stationAdd', '旁站登记'], ['constructionDetail', '施工情况'], ['checkDataDescription', '检测数据'],
    ['constructionProblemIndex', '检查问题'], ['constructionAddProblem', '新增问题'], ['stationdetail', '旁站详情'],
    ['constructionProblemDetail', '问题详情'],
  ],
  InformationCollection: [
    ['informationCollectionIndex', '信息收集', 'index'], ['IcOnlineFill', '在线填报', 'onlineFill'],
    ['collectionIndex', '信息收集任务'], ['IcCollection', '任务详情页面', 'collection'], ['IcSelectList', '', 'selectList'],
    ['InfoGetTaskDetail', '填报详情', 'infoGetTaskDetail'], ['SummarySheet', '交付情况汇总表', 'summarySheet'],
  ],
  'home/projectPortalChirldren': [['mainProgress', '主体进度'], ['homeImageProgress', '进度进度', 'ImageProgress']],
  'Report/CheckProblem': [
    ['reportCheckProblemGroup', '', 'group'], ['reportCheckProblemArea', '', 'area'],
    ['reportCheckProblemProject', '', 'project'],
  ],
  'Report/Acceptance': [
    ['reportAcceptanceGroup', '', 'group'], ['reportAcceptanceArea', '', 'area'],
    ['reportAcceptanceProject', '', 'project'],
  ],
  'Report/PilingApply': [
    ['reportPilingApplyGroup', '', 'group'], ['reportPilingApplyArea', '', 'area'],
    ['reportPilingApplyProject', '', 'project'],
  ],
  'Report/Material': [
    ['reportMaterialGroup', '', 'group'], ['reportMaterialArea', '', 'area'],
    ['reportMaterialProject', '', 'project'],
  ],
  'Report/Measured': [
    ['reportMeasuredGroup', '', 'group'], ['reportMeasuredArea', '', 'area'],
    ['reportMeasuredProject', '', 'project'],
  ],
  'Report/SupportEngineering': [
    ['reportSupportEngineeringGroup', '', 'group'], ['reportSupportEngineeringArea', '', 'area'],
  ],
  'Report/ProgressManagement': [
    ['reportProgressManagementGroup', '', 'group'], ['reportProgressManagementArea', '', 'area'],
  ],
  'Report/ConstructionEquipment': [
    ['CEIReportByGroup', '集团-机械设备巡查记录', 'group'], ['CEIReportByArea', '区域-机械设备巡查记录', 'area'],
  ],
  ConstructionEquipment: [
    ['CEIReportByProject', '项目-机械设备巡查记录', 'project'], ['CEIReportByDeviceInfo', '设备详情-机械设备巡查记录', 'deviceInfo'],
    ['CEIReportByRecord', '记录详情-机械设备巡查记录', 'record'],
  ],
  Photos: [['photos', 'APP相册', 'index'], ['photosDetail', '查看照片', 'detail']],
}
