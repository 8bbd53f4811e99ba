import { DBUtils } from '@/db'
import type { Parameter } from '@/services/baseData/records'
import { logHandledError } from '@/utils'

export interface ProblemSettings {
  /** The texts of the levels that forms and filters offer. */
  levels: string[]
  /** Days from today to the usual deadline; null when the settings can't be read. */
  daysToDeadline: number | null
}

const DEFAULT_LEVELS = ['一般', '重要']
const MAX_LEVELS = 2
const DEFAULT_DAYS = 7

function levelsIn(text?: string): string[] {
  try {
    const levels = (JSON.parse(text || '[]') as { level: string }[]).slice(0, MAX_LEVELS).map(({ level }) => level)
    return levels.length ? levels : DEFAULT_LEVELS
  } catch {
    // Handled here, so that an invalid list of levels doesn't discard the deadline, too.
    return DEFAULT_LEVELS
  }
}

/** Reads what the company has set for its problems. Returns default levels when that fails. */
export async function readProblemSettings(): Promise<ProblemSettings> {
  try {
    const rows = await DBUtils.sql.select<Parameter>('t_parameter', { Code: ['A', 'B'] })
    const valueOf = (code: string) => rows.find(({ Code }) => Code === code)?.Value
    const days = parseInt(String(valueOf('B')))
    return { levels: levelsIn(valueOf('A')), daysToDeadline: Number.isNaN(days) ? DEFAULT_DAYS : days }
  } catch (error) {
    logHandledError(error, 'problemSettings')
    return { levels: DEFAULT_LEVELS, daysToDeadline: null }
  }
}

export const isUrgentProblemLevel = (level?: string | null) => level === '重要' || level === '紧急'
