/*
 * Checks that `useRowTap` drops taps until the opened page fires `show`, and accepts them again
 * afterwards.
 */
import { expect, it } from 'vitest'
import { NativeUtil } from '@/native'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { useRowTap } from './opening'

it('a tap on a second row does nothing until the page of the first is visible', async () => {
  memoryPhone.reset()
  const opened: string[] = []
  const tap = useRowTap((row: string) => {
    opened.push(row)
    return Promise.resolve(NativeUtil.openPage('realQuantity', { row }))
  })
  const first = tap('8')
  await Promise.resolve()
  await tap('9')
  memoryPhone.views.find(({ address }) => address.includes('realQuantity'))!.show()
  await first
  // Not awaited, because its page is never shown; the row is noted before the handler first waits.
  void tap('10')
  expect(opened).toEqual(['8', '10'])
})
