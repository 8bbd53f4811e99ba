import { nextTick, onScopeDispose, type Ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { startPlaying } from '@/components/LiveVideo/stream'
import { type Lesson, LESSON_STATUS, type StudyRecord } from '@/services/school'

/** A lesson that plays is reported whenever so many seconds of it have been played. */
const REPORTED = 60
const SECOND = 1000

export type Progress = Pick<StudyRecord, 'LearnTime' | 'TotalLearnTime'>

interface Options {
  lessons: () => readonly Lesson[]
  /** Settles when the lessons are there anew, or can't be had. */
  reload: () => Promise<void>
  /** Tells the server how far the lesson has been watched; the record at its end must not get lost. */
  report: (lesson: Lesson, progress: Progress, isLast?: boolean) => Promise<unknown>
}

const noProgress = (): Progress => ({ LearnTime: 0, TotalLearnTime: 0 })

/** A film that broke off with its line begins anew where it was. */
function mend(player: HTMLVideoElement) {
  if (!player.error) return
  const { currentTime } = player
  player.load()
  player.currentTime = currentTime
}

/** Seconds in which it plays, from its first start on. */
function usePlayClock(tick: () => void) {
  let timer: ReturnType<typeof setInterval> | undefined

  function stop() {
    clearInterval(timer)
    timer = undefined
    shell.keepScreenOn(false)
  }

  onScopeDispose(stop)
  return {
    stop,
    run() {
      timer ??= setInterval(tick, SECOND)
      shell.keepScreenOn(true)
    },
  }
}

/** Plays the lessons of a course one after the other, and reports what was watched. */
export function useStudy(video: Readonly<Ref<HTMLVideoElement | null>>, { lessons, reload, report }: Options) {
  const current = shallowRef<Lesson | null>(null)
  let progress = noProgress()
  /** In seconds, through all pauses. */
  let played = 0
  /** Grows with every start: whoever has waited sees whether the user went on meanwhile. */
  let starts = 0

  async function save(lesson: Lesson, reached = progress, isLast = false) {
    // One on the way that got lost is no loss: the next tells more.
    if (lesson.Status !== LESSON_STATUS.STUDIED) await report(lesson, reached, isLast).catch(() => undefined)
  }

  const clock = usePlayClock(() => {
    if (++played % REPORTED === 0 && current.value) void save(current.value)
  })

  async function start(lesson: Lesson) {
    const turn = ++starts
    if (lesson.Status === LESSON_STATUS.NEW) {
      void save(lesson, noProgress())
      lesson.Status = LESSON_STATUS.STUDYING
    }
    const isOther = current.value?.CourseDetailsID !== lesson.CourseDetailsID
    if (isOther) {
      if (current.value) played = 0
      progress = noProgress()
    }
    current.value = lesson
    await nextTick()
    if (turn !== starts || !video.value) return
    if (isOther) video.value.src = lesson.FileUrl
    else mend(video.value)
    startPlaying(video.value)
  }

  function close() {
    clock.stop()
    current.value = null
  }

  async function goOn() {
    const lesson = current.value
    const turn = starts
    clock.stop()
    if (!lesson) return
    await save(lesson, progress, true)
    await reload()
    if (turn !== starts) return
    const rows = lessons()
    const place = rows.findIndex(({ CourseDetailsID }) => String(CourseDetailsID) === String(lesson.CourseDetailsID))
    const next = rows[place + 1]
    if (next) await start(next)
    else close()
  }

  return {
    current,
    start,
    /** For a page that comes over this one. Of a lesson that has just ended, the next one doesn't begin below it. */
    pause() {
      starts++
      video.value?.pause()
    },
    /** What the player tells. */
    events: {
      play: clock.run,
      pause: clock.stop,
      error: clock.stop,
      ended: goOn,
      timeupdate() {
        const { currentTime = 0, duration = 0 } = video.value ?? {}
        progress = { LearnTime: Math.trunc(currentTime), TotalLearnTime: Math.trunc(duration) || 0 }
      },
    },
  }
}
