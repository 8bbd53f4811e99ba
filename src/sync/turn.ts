import { shell } from '@shell'

/**
 * Runs `work`, such as a synchronisation, while no other synchronisation runs on the phone. `work` can call `letGo` to
 * let the next synchronisation begin early.
 */
export const runSynchronisationAlone = <T>(work: (letGo: () => void) => Promise<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    shell
      .runExclusively(
        'synchronisation',
        () =>
          new Promise<void>((letGo) => {
            void work(letGo).then(resolve, reject).finally(letGo)
          }),
      )
      .catch(reject)
  })

/** Runs one download of pictures at a time. It doesn't block synchronisations, since it may take long. */
export const runPictureDownloadAlone = <T>(work: () => Promise<T>): Promise<T> =>
  shell.runExclusively('synchronised pictures', work)
