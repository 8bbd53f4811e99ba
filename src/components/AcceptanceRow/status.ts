interface ListStatus {
  text: string
  color?: string
}

const statuses: Readonly<Record<number, ListStatus>> = {
  1: { text: '待验收', color: '#ff9900' },
  2: { text: '验收通过', color: '#59BBA4' },
  200: { text: '验收不通过', color: '#ed3f14' },
  255: { text: '已作废', color: '#BFBFBF' },
}

/** How lists name the state of a process acceptance; forms and grids have a table of their own. */
export function listStatus(status: number, voidText?: string): ListStatus {
  const known = statuses[status] ?? { text: '未知' }
  return Number(status) === 255 && voidText ? { ...known, text: voidText } : known
}

export const filterStatuses = Object.entries(statuses).map(([Status, { text }]) => ({ Status, text }))
