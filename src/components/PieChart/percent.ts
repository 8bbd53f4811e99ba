/** Whole percents; what has no total hasn't begun. */
export const percentOf = (done: number, total: number): number =>
  total > 0 ? Math.min(100, Math.trunc((done * 100) / total)) : 0
