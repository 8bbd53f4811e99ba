import { nextTick, onScopeDispose, type Ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { startPlayingVideo } from '@/components/LiveVideo/stream'
import { type Lesson, LESSON_STATUS, type StudyRecord } from '@/services/school'

/** In seconds of playing. */
const REPORT_INTERVAL = 60
const SECOND = 1000

export type LessonProgress = Pick<StudyRecord, 'LearnTime' | 'TotalLearnTime'>

interface Options {
  lessons: () => readonly Lesson[]
  /** Loads the lessons again. Resolves when the loading has ended, even if it fails. */
  reload: () => Promise<void>
  /** Tells the server how far the user has watched the lesson. A report with `isLast` must not get lost. */
  report: (lesson: Lesson, progress: LessonProgress, isLast?: boolean) => Promise<unknown>
}

const noProgress = (): LessonProgress => ({ LearnTime: 0, TotalLearnTime: 0 })

/** After a lost connection, loads the video again and continues at the same position. */
function mend(player: HTMLVideoElement) {
  if (!player.error) return
  const { currentTime } = player
  player.load()
  player.currentTime = currentTime
}

/** Calls `tick` every second while the video plays, and keeps the screen on. */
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

/** Plays the lessons of a course one after the other, and reports the user's progress. */
export function useLessonPlayer(video: Readonly<Ref<HTMLVideoElement | null>>, { lessons, reload, report }: Options) {
  const current = shallowRef<Lesson | null>(null)
  let progress = noProgress()
  /** Seconds of playing, not counting pauses. */
  let played = 0
  /**
   * Changes whenever a lesson starts or the user opens another page: a function that has waited can tell that it is
   * outdated.
   */
  let starts = 0

  async function save(lesson: Lesson, reached = progress, isLast = false) {
    // Ignores a failed report: the next one includes its progress.
    if (lesson.Status !== LESSON_STATUS.STUDIED) await report(lesson, reached, isLast).catch(() => undefined)
  }

  const clock = usePlayClock(() => {
    if (++played % REPORT_INTERVAL === 0 && current.value) void save(current.value)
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
    startPlayingVideo(video.value)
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
    /** Call it before another page covers this one. It also keeps the next lesson from starting below that page. */
    pause() {
      starts++
      video.value?.pause()
    },
    /** Listeners for the events of the video element. */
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
