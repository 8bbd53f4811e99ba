import { shell } from '@shell'

/**
 * Runs a synchronisation, or the clearing of its data, while no other one runs on the phone. The work can call `letGo`
 * to let the next one begin before it ends itself.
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
