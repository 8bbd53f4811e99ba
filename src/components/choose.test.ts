import { beforeEach, expect, test } from 'vitest'
import { EventUtil } from '@/app/events'
import { NativeUtil } from '@/native'
import { type MemoryView, memoryPhone } from '../../tests/support/memoryPhone'
import { choose } from './choose'
import { choosePerson } from './choosePeople'
import { openPhotoEditor } from './PicAdd/editor'

beforeEach(() => memoryPhone.reset())

const chooser = () => memoryPhone.views.find(({ address }) => address.includes('#/companyPage'))!

function answer(view: MemoryView, result: object) {
  const query = new URLSearchParams(view.address.split('?')[1])
  expect(query.get('parent')).toBe('test')
  setTimeout(() => EventUtil.trigger(query.get('call')!, result))
}

test('a choice arrives although the chooser closes at once', async () => {
  const choosing = choose<{ id: number }>('companyPage', { ProID: 7 })
  answer(chooser(), { id: 1 })
  chooser().close()
  expect(await choosing).toEqual({ id: 1 })
  expect(memoryPhone.current.hasInput).toBe(true)
})

test('a chooser that is left returns null, and one that has opened another returns the choice of that one', async () => {
  const left = choose('companyPage')
  chooser().close()
  expect(await left).toBeNull()

  const choosing = choose('companyPage')
  const first = chooser()
  const next = memoryPhone.create({ id: 'next', address: first.address.replace('companyPage', 'peopleSelect') })
  next.opener = memoryPhone.current
  first.close()
  await new Promise((resolve) => setTimeout(resolve, 5))
  answer(next, { name: '高建军' })
  next.close()
  expect(await choosing).toEqual({ name: '高建军' })
})

test('after quick taps on two cells only the first chooser opens', async () => {
  const retester = choosePerson({ title: '选择复验人', event: 'people' })
  expect(await choosePerson({ title: '选择整改人', event: 'people' })).toBeNull()
  expect(await choose('companyPage')).toBeNull()
  expect(NativeUtil.session('peopleNews')).toContain('选择复验人')
  const pickers = memoryPhone.views.filter(({ address }) => address.includes('parent=test'))
  expect(pickers).toHaveLength(1)
  pickers[0]!.close()
  expect(await retester).toBeNull()
})

test('a photo that was just taken can be edited although a quick tap has opened a chooser', async () => {
  const unit = choose('companyPage')
  const names = { request: 'request', answer: 'answer', event: 'drawn' }
  const drawing = openPhotoEditor({ src: ['photo.jpg'] }, names)
  const editor = memoryPhone.views.find(({ address }) => address.includes('#/cameraDoodle'))!
  NativeUtil.session('answer', JSON.stringify(['source', 'foreground', 'thumb'].map((target) => ({ target }))))
  editor.close()
  expect(await drawing).toEqual({ source: 'source', foreground: 'foreground', thumb: 'thumb' })
  chooser().close()
  expect(await unit).toBeNull()
})
