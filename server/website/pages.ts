/** A page of the company's web site that the application opens. */
export interface WebsitePage {
  title: string
  /** HTML. A `dd` element with the text "{id}" shows the id from the page's address. */
  content: string
}

const privacyDeclaration: WebsitePage = {
  title: '隐私政策',
  content: `
    <p>这是示例服务器的隐私政策，说明应用使用哪些数据。正式使用时由贵公司提供。</p>
    <h2>保存在手机上的数据</h2>
    <p>登录信息、项目资料、草稿和照片保存在本机，没有网络时也能使用。其他用户登录前，应用会先征得同意再清除。</p>
    <h2>发送到服务器的数据</h2>
    <p>您提交的记录和照片，以及手机的系统版本、型号和安装标识。</p>
    <h2>相机、麦克风、位置</h2>
    <p>只在拍照、扫码、语音输入和查找所在城市时使用。</p>
    <h2>问题反馈</h2>
    <p>反馈问题时会附上错误日志；草稿和待上传数据只在您打开“添加附加数据”时发送。</p>`,
}

const fileApproval: WebsitePage = {
  title: '文件审批',
  content: `
    <p class="state">审批中</p>
    <dl>
      <dt>文件</dt><dd>3#楼脚手架专项施工方案</dd>
      <dt>编号</dt><dd>{id}</dd>
      <dt>发起单位</dt><dd>砺石建设工程有限公司</dd>
    </dl>
    <h2>审批流程</h2>
    <ol><li>项目经理 高建军 · 已同意</li><li>总监代表 陈立群 · 审批中</li><li>土建工程师 周敏 · 待审批</li></ol>
    <p>示例网站只展示内容，审批请在正式网站上办理。</p>`,
}

export const websitePages: Record<string, WebsitePage> = {
  privacyDeclaration,
  'communicate/fileApproval': fileApproval,
}
