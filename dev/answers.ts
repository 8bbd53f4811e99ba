/** States that most samples of the gallery have, besides states of their own. */
export const STATES = ['加载中', '很慢', '部分已知', '无数据', '出错', '没有网络', '长文字'] as const

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

/**
 * Returns the data as a server would in this state: at once, late, never, or with an error. `further` stands for a
 * second page or box, whose data never comes in the state "部分已知".
 */
export async function answerIn<Data>(state: string, data: Data, further = false): Promise<Data> {
  if (state === '加载中' || (further && state === '部分已知')) await new Promise(() => {})
  await pause(state === '很慢' ? 4000 : 200)
  if (state === '没有网络' || state === '出错') throw new Error('no answer')
  return data
}
