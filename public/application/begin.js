/**
 * Runs each library in a task of its own, and then the application: a web view that starts holds the others up for less.
 * As scripts of the page they are all waited for before it counts as loaded.
 */
const { entry } = document.querySelector('script[data-entry]').dataset
const libraries = [...document.querySelectorAll('link[data-library]')].map(({ href }) => href)
for (const src of [...libraries, entry]) {
  const script = document.createElement('script')
  document.head.append(Object.assign(script, { type: 'module', async: false, crossOrigin: '', src }))
}
