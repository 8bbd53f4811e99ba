import { describe, expect, it, vi } from 'vitest'
import { createBrowserSpeech } from './speech'

const made: FakeRecogniser[] = []

class FakeRecogniser extends EventTarget {
  lang = ''
  constructor() {
    super()
    made.push(this)
  }
  start() {}
  stop() {
    this.tell('end')
  }
  tell(type: string, details: object = {}) {
    this.dispatchEvent(Object.assign(new Event(type), details))
  }
}

const page = Object.assign(new EventTarget(), { webkitSpeechRecognition: FakeRecogniser })
const speech = createBrowserSpeech(page)
const result = (...texts: string[]) => ({ results: texts.map((transcript) => [{ transcript }]) })

describe('listening', () => {
  it.each([
    [undefined, '裂缝宽2.5毫米请整改'],
    [{ punctuation: true }, '裂缝宽2.5毫米，请整改。'],
  ])('returns the recognised text with the options %j', async (options, text) => {
    const heard = speech.listen(options)
    made.at(-1)!.tell('result', result('裂缝宽2.5毫米，', '请整改。'))
    expect(await heard).toBe(text)
  })

  it('returns an empty text when it is stopped or has lasted too long', async () => {
    vi.useFakeTimers()
    const late = speech.listen({ timeout: 1000 })
    vi.advanceTimersByTime(1000)
    expect(await late).toBe('')
    vi.useRealTimers()
    const stopped = speech.listen()
    speech.stop()
    expect(await stopped).toBe('')
  })

  it('fails when the recogniser sends nothing for some time after it was stopped', async () => {
    vi.useFakeTimers()
    const heard = speech.listen()
    vi.spyOn(made.at(-1)!, 'stop').mockReturnValue()
    speech.stop()
    vi.advanceTimersByTime(15_000)
    await expect(heard).rejects.toThrow()
    vi.useRealTimers()
  })

  it('returns an empty text when its page closes', async () => {
    const heard = speech.listen()
    page.dispatchEvent(new Event('pagehide'))
    expect(await heard).toBe('')
  })

  it('fails when nothing was understood, and when the browser has no recogniser', async () => {
    const unheard = speech.listen()
    made.at(-1)!.tell('end')
    await expect(unheard).rejects.toThrow()
    const none = createBrowserSpeech(new EventTarget())
    expect(none.available).toBe(false)
    await expect(none.listen()).rejects.toThrow()
  })
})
