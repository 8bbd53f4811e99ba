/**
 * Runs each library in a task of its own, and then the application: a web view that starts holds the others up for less.
 */
const { entry } = document.querySelector('script[data-entry]').dataset
const libraries = [...document.querySelectorAll('link[data-library]')].map(({ href }) => href)
for (const script of [...libraries, entry]) {
  await import(script)
  await new Promise((resolve) => setTimeout(resolve))
}
