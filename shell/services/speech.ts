export interface ListenOptions {
  /** ms after which the listening ends by itself. */
  timeout?: number
  /** Off: what is heard comes as bare words, as a search needs them. */
  punctuation?: boolean
}

export interface Speech {
  /** False where the phone has no recogniser. */
  readonly available: boolean
  /** Answers what was said until the speaker paused or `stop` was called; empty when stopped before a word. */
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

/** In ms. On a weak line words come late; a recogniser that has been stopped and says nothing more by then won't. */
const LATEST = 15_000

const PUNCTUATION = /[\s，。？！、；：,.?!;:]+/g

/** "2.5" must not become 25, nor two words of Latin letters one. */
const bareWords = (text: string) =>
  text.replace(PUNCTUATION, (signs, place: number) =>
    /\w/.test(text.charAt(place - 1)) && /\w/.test(text.charAt(place + signs.length)) ? signs : '',
  )

const wordsOf = ({ results }: ResultEvent) => Array.from(results, ({ 0: best }) => best.transcript).join('')

/** The browser's recogniser, made in the page's own realm so that it ends with the page. */
export function browserSpeech(page: EventTarget): Speech {
  const { SpeechRecognition, webkitSpeechRecognition } = page as unknown as Record<string, RecogniserMaker | undefined>
  const Maker = SpeechRecognition ?? webkitSpeechRecognition
  let stop = () => {}
  let leave = () => {}
  // The recogniser goes without a word, which would pass for a failure on the page that is in front by then.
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
