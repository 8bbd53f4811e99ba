export interface ListenOptions {
  /** In ms. Listening ends by itself after this time. */
  timeout?: number
  /** Keeps the punctuation, which is otherwise removed. */
  punctuation?: boolean
}

export interface Speech {
  /** False when the browser has no speech recognition. */
  readonly available: boolean
  /**
   * Returns what was said until the speaker paused or `stop` was called; an empty text if `stop` came before a word.
   * Throws when nothing was understood.
   */
  listen(options?: ListenOptions): Promise<string>
  stop(): void
}

interface Recogniser extends EventTarget {
  lang: string
  start(): void
  stop(): void
}

interface ResultEvent extends Event {
  results: ArrayLike<{ 0: { transcript: string } }>
}

type RecogniserMaker = new () => Recogniser

/** In ms. How long to wait for the text after `stop`: on a weak network it comes late. */
const LATEST = 15_000

const PUNCTUATION = /[\s，。？！、；：,.?!;:]+/g

/** Removes punctuation, except between Latin letters or digits: "2.5" must not become "25". */
const bareWords = (text: string) =>
  text.replace(PUNCTUATION, (signs, place: number) =>
    /\w/.test(text.charAt(place - 1)) && /\w/.test(text.charAt(place + signs.length)) ? signs : '',
  )

const wordsOf = ({ results }: ResultEvent) => Array.from(results, ({ 0: best }) => best.transcript).join('')

/** The browser's speech recognition, created in the page's realm so that it ends with the page. */
export function createBrowserSpeech(page: EventTarget): Speech {
  const { SpeechRecognition, webkitSpeechRecognition } = page as unknown as Record<string, RecogniserMaker | undefined>
  const Maker = SpeechRecognition ?? webkitSpeechRecognition
  let stop = () => {}
  let leave = () => {}
  // Recognition ends with its page. Returns an empty text then, as an error would appear on the next page.
  page.addEventListener('pagehide', () => leave())

  async function listen({ timeout = 60_000, punctuation = false }: ListenOptions = {}) {
    if (!Maker) throw new Error('This phone has no speech recogniser')
    stop()
    const recogniser = new Maker()
    recogniser.lang = 'zh-CN'
    let stopped = false
    let timer: ReturnType<typeof setTimeout>
    const heard = await new Promise<string>((resolve, reject) => {
      stop = () => {
        stopped = true
        clearTimeout(timer)
        timer = setTimeout(() => reject(new Error('No answer came')), LATEST)
        recogniser.stop()
      }
      leave = () => resolve('')
      timer = setTimeout(stop, timeout)
      recogniser.addEventListener('result', (event) => resolve(wordsOf(event as ResultEvent)))
      recogniser.addEventListener('error', (event) => reject(new Error((event as Event & { error: string }).error)))
      recogniser.addEventListener('end', () => (stopped ? resolve('') : reject(new Error('Nothing was understood'))))
      recogniser.start()
    }).finally(() => clearTimeout(timer))
    return punctuation ? heard : bareWords(heard)
  }

  return { available: Maker !== undefined, listen, stop: () => stop() }
}
