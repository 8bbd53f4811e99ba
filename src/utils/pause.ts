/** `time` is in ms. */
export const pause = (time: number) => new Promise<void>((resolve) => setTimeout(resolve, time))
