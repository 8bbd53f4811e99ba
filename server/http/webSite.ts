/** The company's web site, of which the application opens single pages: "…/HybirdAPP/#/privacyDeclaration". */
export const isWebSitePath = (path: string) => path.startsWith('/Morv.Html.Website/HybirdAPP/')

const style = `
  body { margin: 0 auto; padding: 24px 20px 48px; max-width: 640px; color: #303030; font: 16px/1.7 system-ui, sans-serif; }
  h1 { margin: 0 0 16px; font-size: 24px; }
  h2 { margin: 24px 0 4px; font-size: 18px; }
  p { margin: 0; }
  body:not([data-page="privacyDeclaration"]) article, [data-page="privacyDeclaration"] .other { display: none; }`

export const webSitePage = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Lumeda</title>
<style>${style}</style>
<body>
<article>
  <h1>隐私政策</h1>
  <p>这是示例服务器的隐私政策，说明应用使用哪些数据。正式使用时由贵公司提供。</p>
  <h2>保存在手机上的数据</h2>
  <p>登录信息、项目资料、草稿和照片保存在本机，没有网络时也能使用。其他用户登录前，应用会先征得同意再清除。</p>
  <h2>发送到服务器的数据</h2>
  <p>您提交的记录和照片，以及手机的系统版本、型号和安装标识。</p>
  <h2>相机、麦克风、位置</h2>
  <p>只在拍照、扫码、语音输入和查找所在城市时使用。</p>
  <h2>问题反馈</h2>
  <p>反馈问题时会附上错误日志；草稿和待上传数据只在您打开“添加附加数据”时发送。</p>
</article>
<p class="other">示例服务器没有这个网页。</p>
<script>document.body.dataset.page = location.hash.replace(/^#\\/|\\?.*$/g, '')</script>
</body>
</html>
`
