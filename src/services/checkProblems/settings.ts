import { DBUtils } from '@/db'
import type { Parameter } from '@/services/baseData/records'
import { Utils } from '@/utils'

export interface ProblemSettings {
  /** The texts that forms and filters offer. */
  levels: string[]
  /** From today to the usual deadline; null when it isn't known. */
  days: number | null
}

const LEVELS = ['一般', '重要']
const LEVELS_MOST = 2
const DAYS = 7

function levelsIn(text?: string): string[] {
  try {
    const levels = (JSON.parse(text || '[]') as { level: string }[]).slice(0, LEVELS_MOST).map(({ level }) => level)
    return levels.length ? levels : LEVELS
  } catch {
    // The deadline has nothing to do with a text that is no list.
    return LEVELS
  }
}

/** What the company has set for its problems. It never fails. */
export async function problemSettings(): Promise<ProblemSettings> {
  try {
    const rows = await DBUtils.sql.select<Parameter>('t_parameter', { Code: ['A', 'B'] })
    const valueOf = (code: string) => rows.find(({ Code }) => Code === code)?.Value
    const days = parseInt(String(valueOf('B')))
    return { levels: levelsIn(valueOf('A')), days: Number.isNaN(days) ? DAYS : days }
  } catch (error) {
    Utils.showErrorTips(error, 'problemSettings')
    return { levels: LEVELS, days: null }
  }
}

export const isUrgent = (level?: string | null) => level === '重要' || level === '紧急'
