/**
 * Runs the libraries and then the application, each in a task of its own, so that a web view that starts blocks the
 * others for less time. The page counts as loaded when all of them have run.
 */
const { entry } = document.querySelector('script[data-entry]').dataset
const libraries = [...document.querySelectorAll('link[data-library]')].map(({ href }) => href)
for (const src of [...libraries, entry]) {
  const script = document.createElement('script')
  document.head.append(Object.assign(script, { type: 'module', async: false, crossOrigin: '', src }))
}
