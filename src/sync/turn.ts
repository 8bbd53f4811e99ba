import { shell } from '@shell'

/** Full or quick, or the clearing of what they brought: one at a time on the whole phone. */
export const takeTurn = <T>(work: () => Promise<T>): Promise<T> => shell.exclusive('synchronisation', work)
