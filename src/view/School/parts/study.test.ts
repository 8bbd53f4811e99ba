import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type EffectScope, effectScope, ref } from 'vue'
import type { Lesson } from '@/services/school'
import { memoryPhone } from '../../../../tests/support/memoryPhone'
import { type LessonProgress, useLessonPlayer } from './study'

let scope: EffectScope
beforeEach(() => {
  vi.useFakeTimers()
  memoryPhone.reset()
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

const lesson = (CourseDetailsID: string, Status = 0): Lesson => ({
  CourseDetailsID,
  Status,
  Name: '',
  FileUrl: `${CourseDetailsID}.mp4`,
  Number: 0,
})

function course(lessons: Lesson[]) {
  const reports: [id: string, ...LessonProgress[]][] = []
  const player = { src: '', currentTime: 0, duration: Number.NaN, play: () => Promise.resolve(), pause: () => {} }
  let answer = () => {}
  const study = scope.run(() =>
    useLessonPlayer(ref(player as unknown as HTMLVideoElement), {
      lessons: () => lessons,
      reload: () =>
        new Promise((resolve) => {
          answer = resolve
        }),
      report: ({ CourseDetailsID }, progress) => {
        reports.push([CourseDetailsID, progress])
        return Promise.reject(new Error('no network'))
      },
    }),
  )!
  return {
    study,
    reports,
    player,
    async play(seconds: number, duration: number) {
      study.events.play()
      for (let second = 0; second < seconds; second++) {
        Object.assign(player, { currentTime: player.currentTime + 1, duration })
        study.events.timeupdate()
        await vi.advanceTimersByTimeAsync(1000)
      }
      study.events.pause()
    },
    async end() {
      const ended = study.events.ended()
      await vi.advanceTimersByTimeAsync(0)
      return async () => {
        answer()
        await ended
      }
    },
  }
}
const reached = (LearnTime: number, TotalLearnTime: number) => ({ LearnTime, TotalLearnTime })

it('a new lesson of 150 s, paused twice, is reported at its start, after 60 and 120 s, and at its end', async () => {
  const { study, reports, play, end } = course([lesson('a')])
  await study.start(lesson('a'))
  for (const seconds of [50, 30, 70]) {
    await play(seconds, 150.4)
    expect(memoryPhone.isLit).toBe(false)
    await vi.advanceTimersByTimeAsync(90_000)
  }
  await (
    await end()
  )()
  expect(reports).toEqual([
    ['a', reached(0, 0)],
    ['a', reached(60, 150)],
    ['a', reached(120, 150)],
    ['a', reached(150, 150)],
  ])
  expect(study.current.value).toBeNull()
})

it('after a lesson the next one starts and is reported, but lessons already studied are not reported', async () => {
  const [first, second, third] = [lesson('a', 2), lesson('b'), lesson('c', 2)]
  const { study, reports, play, end, player } = course([first, second, third])
  await study.start(first)
  await play(70, 70)
  await (
    await end()
  )()
  expect([study.current.value, player.src, second.Status]).toEqual([second, 'b.mp4', 1])
  expect(reports).toEqual([['b', reached(0, 0)]])
})

it('a lesson that the user starts while the lessons are being reloaded goes on', async () => {
  const [first, second, third] = [lesson('a'), lesson('b', 1), lesson('c', 1)]
  const { study, end } = course([first, second, third])
  await study.start(first)
  const answer = await end()
  await study.start(third)
  study.events.play()
  await answer()
  expect([study.current.value, memoryPhone.isLit]).toEqual([third, true])
})

it('the next lesson does not start if the user has opened an exam while the lessons were being reloaded', async () => {
  const { study, end, player } = course([lesson('a'), lesson('b')])
  await study.start(lesson('a'))
  const answer = await end()
  study.pause()
  await answer()
  expect(player.src).toBe('a.mp4')
})

it('after a lesson that has been deleted the first one starts, or none if the list is empty', async () => {
  const lessons = [lesson('a', 1)]
  const { study, end } = course(lessons)
  await study.start(lesson('gone', 1))
  await (
    await end()
  )()
  expect(study.current.value).toEqual(lessons[0])
  lessons.length = 0
  await (
    await end()
  )()
  expect(study.current.value).toBeNull()
})
