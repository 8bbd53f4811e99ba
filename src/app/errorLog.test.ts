import { AxiosError, type AxiosResponse } from 'axios'
import { beforeEach, expect, it } from 'vitest'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { tellUnlessTold } from './errorLog'

beforeEach(() => memoryPhone.reset())

const refused = (State: number) => ({ data: { State, Msg: '已被他人修改' } })

it.each([
  ['a mistake in a page', new TypeError('x is undefined'), true],
  [
    'a server that breaks down',
    new AxiosError('502', AxiosError.ERR_BAD_RESPONSE, undefined, null, {} as AxiosResponse),
    true,
  ],
  ['an answer without a notice', refused(8), true],
  ['a refusal, which has told its reason', refused(2), false],
  ['a login that has ended', refused(4), false],
  ['a server out of reach', new AxiosError('Network Error', AxiosError.ERR_NETWORK), false],
])('the user hears once of %s', (_name, error, isTold) => {
  tellUnlessTold(error)
  expect(memoryPhone.toasts).toHaveLength(isTold ? 1 : 0)
})
