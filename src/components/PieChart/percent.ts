/** Whole percent, rounded down; 0 without a total. */
export const percentDone = (done: number, total: number): number =>
  total > 0 ? Math.min(100, Math.trunc((done * 100) / total)) : 0
