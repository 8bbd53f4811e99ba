let current = ''

/** The route path of the page in this web view, as the error log names it: "/checkProblemDetail". */
export const pagePath = () => current

export const setCurrentPagePath = (path: string) => {
  current = path
}
