import { shell } from '@shell'

/**
 * Full or quick, or the clearing of what they brought: one at a time on the whole phone. Whoever lets go early goes on
 * while others have their turn.
 */
export const takeTurn = <T>(work: (letGo: () => void) => Promise<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    shell
      .exclusive(
        'synchronisation',
        () =>
          new Promise<void>((letGo) => {
            void work(letGo).then(resolve, reject).finally(letGo)
          }),
      )
      .catch(reject)
  })

/** Pictures may take long, and come beside the turns. */
export const takePictureTurn = <T>(work: () => Promise<T>): Promise<T> => shell.exclusive('synchronised pictures', work)
