let last = Promise.resolve()

/**
 * Resolves when the next chart may be drawn. Charts are drawn one by one, so that the page reacts to taps in between.
 */
export const waitForDrawingTurn = () =>
  (last = last.then(
    () =>
      new Promise((resolve) => {
        setTimeout(resolve)
      }),
  ))
