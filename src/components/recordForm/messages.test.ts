import { beforeEach, expect, it } from 'vitest'
import { memoryPhone } from '../../../tests/support/memoryPhone'
import { sameMessageOnce } from './messages'

beforeEach(() => memoryPhone.reset())

const keys: string[] = []
/** Each from a form of its own. */
const say = (saveLocalTime: string, Content: string, isAnswered: boolean, record = 'leak', ...photos: string[]) =>
  sameMessageOnce(record, (values) => {
    keys.push(values.saveLocalTime)
    return isAnswered ? Promise.resolve() : Promise.reject(new Error('cut'))
  })({ saveLocalTime, Content, pics: photos.map((source) => ({ source })) }).catch(() => undefined)

it('a message without an answer keeps its key when it is entered anew, and no other one gets it', async () => {
  await say('1', '明天修', false)
  await say('2', '明天修 ', false)
  await say('3', '明天修', true)
  await say('4', '明天修', false)
  await say('5', '明天修', false, 'crack')
  await say('6', '后天修', true, 'crack')
  await say('7', '如图', false, 'crack', 'one.jpg')
  await say('8', '如图', false, 'crack', 'other.jpg')
  expect(keys).toEqual(['1', '1', '1', '4', '5', '6', '7', '8'])
})
