let last = Promise.resolve()

/** Charts that come together are drawn one by one, so that the page answers taps in between. */
export const turn = () =>
  (last = last.then(
    () =>
      new Promise((resolve) => {
        setTimeout(resolve)
      }),
  ))
