import { shell } from '@shell'
import { isIdleAddress } from '@/native/addresses'
import { files } from './files'

/** A build has the code of all pages in one file, and whoever loads one of them has the others. */
export async function loadAhead() {
  try {
    await files['../view/PeopleCenterPage/aboutMe.vue']!()
  } catch {
    // A browser doesn't ask again for a script that has failed: the next page gets a new view.
    const own = shell.views.current()
    if (isIdleAddress(own.address)) own.close('none')
  }
}
