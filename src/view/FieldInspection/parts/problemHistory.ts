import { signedInUser } from '@/app/permissions'
import type { HistoryEntry } from '@/components/detail'
import { ENUMS } from '@/config/enums'
import type { ShownStep, UnsentStep } from '@/services/checkProblems'

interface ProblemEntry extends HistoryEntry {
  /** A step that the server turned down: its author may delete it. */
  refused?: UnsentStep
}

const kindOf = (kind: number | string) => ENUMS.CHECK_PROBLEM_RECORD_STATUS[Number(kind)]

const sentEntry = (step: ShownStep): ProblemEntry => ({
  id: step.ProblemTrackingID, kind: kindOf(step.ProblemTrackingType), author: step.CreaterName,
  firm: step.CompanyLevelOrgName, time: step.CreateTime, text: step.Content,
  pictures: step.imgs.map(({ thumb, FileUrl }) => ({ thumbnail: thumb, path: FileUrl })),
})

function unsentEntry(step: UnsentStep): ProblemEntry {
  const state = step.refusal === undefined
    ? { unsent: '等待上传，其他人还看不到' }
    : { unsent: `未被接受：${step.refusal}`, refused: step }
  const { saveLocalTime: id, ProblemTrackingType, Content: text, pics: pictures } = step
  return { id, kind: kindOf(ProblemTrackingType), author: signedInUser()?.UserName, text, pictures, ...state }
}

/** All that happened to a problem, and then what its user has done and others don't know. */
export const problemHistory = (steps: readonly ShownStep[], unsent: readonly UnsentStep[]): ProblemEntry[] =>
  [...steps.map(sentEntry), ...unsent.map(unsentEntry)]
