import type { PagedResult } from '@/app/request'
import type { PageRequest } from '@/components/list'
import { answerIn } from '../../answers'

export interface Problem {
  CheckProblemID: string
  Status: number
  ProblemLevel: string
  ProblemDescription: string
  Position: string
  Time: string
  Overdue: boolean
  ContractorsID: string
}

export const units = [
  { ContractorsID: 'c1', ContractorsName: '中建三局' },
  { ContractorsID: 'c2', ContractorsName: '深圳市前海国际金融中心二期机电安装工程总承包联合体有限公司' },
  { ContractorsID: 'c3', ContractorsName: '广厦装饰' },
]

const texts = [
  '混凝土表面蜂窝麻面',
  '楼梯间临边防护缺失，踢脚板未安装，存在高处坠落风险，请立即整改并在整改完成后上传现场照片复验',
  '外墙保温板拼缝过大',
  '卫生间闭水试验渗漏',
]

const problems = (count: number, isLong: boolean): Problem[] =>
  Array.from({ length: count }, (_, index) => ({
    CheckProblemID: `p${index}`,
    Status: [1, 2, 3, 200][index % 4]!,
    ProblemLevel: index % 3 ? '一般' : '紧急',
    ProblemDescription: `${index + 1}. ${texts[isLong ? 1 : index % texts.length]}`,
    Position: index % 5 && !isLong ? `3号楼${index % 30}层` : '1号楼2单元18层1802主卧室卫生间靠近管道井一侧的墙面',
    Time: index % 4 ? `剩余${index % 9}天4小时` : '已逾期2天',
    Overdue: index % 4 === 0,
    ContractorsID: units[index % 3]!.ContractorsID,
  }))

export interface ProblemQuery {
  status?: number
  unit?: string
  text: string
}

/** Returns a function that loads problems as a server would in this state. */
export function sampleServer(state: string) {
  const all = problems(state === '一万行' ? 10_000 : state === '无数据' ? 0 : 47, state === '长文字')
  let failures = state === '下一页出错' ? 1 : 0

  return async function load(query: ProblemQuery, page: PageRequest): Promise<PagedResult<Problem> | Problem[]> {
    await answerIn(state, null, page.PageNumber > 1)
    if (failures && page.PageNumber > 1) {
      failures--
      throw new Error('no answer')
    }
    const found = all.filter(
      ({ Status, ContractorsID, ProblemDescription }) =>
        (query.status === undefined || Status === query.status) &&
        (!query.unit || ContractorsID === query.unit) &&
        ProblemDescription.includes(query.text),
    )
    if (state === '一万行') return found.sort((a, b) => a.ContractorsID.localeCompare(b.ContractorsID))
    const { PageNumber, PageSize } = page
    return {
      Items: found.slice((PageNumber - 1) * PageSize, PageNumber * PageSize),
      CurrentPage: PageNumber,
      TotalPages: Math.ceil(found.length / PageSize),
      TotalItems: found.length,
    }
  }
}
