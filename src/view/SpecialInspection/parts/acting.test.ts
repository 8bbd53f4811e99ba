import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { EventUtil } from '@/app/events'
import { useActing } from './acting'

const { showDialog } = vi.hoisted(() => ({ showDialog: vi.fn(() => Promise.resolve(1)) }))
vi.mock('@/native/ui', () => ({ NativeUI: { showDialog } }))

const scope = effectScope()
afterEach(() => scope.stop())

it('whoever goes back before all answers have come is asked first', async () => {
  const { send } = scope.run(useActing)!
  const answers: (() => void)[] = []
  const sent = [0, 1].map(() =>
    send(
      () =>
        new Promise<void>((resolve) => {
          answers.push(resolve)
        }),
    ),
  )
  const questions = () => {
    showDialog.mockClear()
    EventUtil.trigger(EventUtil.ENUMS.BACK_BUTTON)
    return showDialog.mock.calls.length
  }
  expect(questions()).toBe(1)
  answers[1]!()
  await sent[1]
  expect(questions()).toBe(1)
  answers[0]!()
  await sent[0]
  expect(questions()).toBe(0)
})
