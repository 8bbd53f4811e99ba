import { formatDate, weekBounds } from '@/utils'

export interface DeclarationPeriod {
  DeclarationTimeStart: string
  DeclarationTimeEnd: string
}

const between = (start: string, end: string): DeclarationPeriod => ({
  DeclarationTimeStart: `${start} 00:00:00`,
  DeclarationTimeEnd: `${end} 23:59:59`,
})

/** Writes the day without a leading zero, as in "2026-05-6": the server expects this in the periods of one day. */
const plainDay = (date: Date) => `${formatDate(date, 'yyyy-MM')}-${date.getDate()}`

/** The periods by which documents can be filtered, by the texts of their buttons. */
export function declarationPeriods(today = new Date()): Record<string, DeclarationPeriod> {
  const [year, month, day] = [today.getFullYear(), today.getMonth(), today.getDate()]
  const yesterday = plainDay(new Date(year, month, day - 1))
  const monthOf = (offset: number) =>
    between(
      formatDate(new Date(year, month + offset, 1), 'yyyy-MM-dd'),
      formatDate(new Date(year, month + offset + 1, 0), 'yyyy-MM-dd'),
    )
  return {
    昨天: between(yesterday, yesterday),
    今天: between(plainDay(today), plainDay(today)),
    本周: between(...weekBounds(today)),
    本月: monthOf(0),
    上月: monthOf(-1),
  }
}
