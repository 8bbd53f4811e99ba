import { renderSVG } from 'uqr'
import { renderWebsitePage } from './layout'

/** The code, number, amount, date and seller of each sample invoice. */
const samples = [
  ['3300262130', '30279101', '4000', '20261208', '砺石建设工程有限公司'],
  ['3300262130', '30279102', '341.09', '20261215', '朗垣建筑装饰有限公司'],
] as const

const invoice = ([code, number, amount, day, seller]: (typeof samples)[number]) => `
<section>
  ${renderSVG(['01', '10', code, number, amount, day, '', 'A1B2'].join(), { border: 4 })}
  <dl>
    <dt>发票代码</dt><dd>${code}</dd><dt>发票号码</dt><dd>${number}</dd>
    <dt>开票日期</dt><dd>${day}</dd><dt>价税合计</dt><dd>¥${amount}</dd><dt>销售方</dt><dd>${seller}</dd>
  </dl>
</section>`

const style = `
  section { display: flex; gap: 24px; align-items: center; margin-bottom: 32px; padding: 16px; border: 1px solid #b46400; }
  svg { width: 180px; flex: none; }
  dt { color: #5a6570; font-size: 14px; }`

/** A page with sample invoices, which phones can photograph to register them. */
export const invoicesPage = renderWebsitePage({
  title: '增值税发票（样张）',
  style,
  content: samples.map(invoice).join(''),
  script: '',
})
