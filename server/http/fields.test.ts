import { expect, it } from 'vitest'
import { hasClaimedType } from '../objectStorage/contents'
import { checkAndCleanRequestFields } from './fields'

const deep = (levels: number): object => (levels ? { PartModel: deep(levels - 1) } : {})

it.each<[name: string, content: unknown]>([
  ['a record for an id', { ProID: { $ne: null } }],
  ['a list for a text', { Model: { Content: ['……'] } }],
  ['a record for a number', { PilingNo: { a: 1 } }],
  ['a text for a list', { ProjectGuidList: 'all' }],
  ['a formula for money', { ApplyAmount: '=1+1' }],
  ['a word for a time', [{ CreateTime: 'soon' }]],
  ['a record for an answer', [{ ColumnValue: { a: 1 } }]],
  ['a record for a flag', { IsStay: {} }],
  ['a record for a state', { CheckType: { a: 1 } }],
  ['null among pictures', { ImgFileList: [null] }],
  ['a record for pictures', { ImgFileList: { a: 1 } }],
  ['a number for an address', { FileUrl: 5 }],
  ['a description of 5001 characters', { ProblemDescription: '长'.repeat(5001) }],
  ['an unknown field of 5001 characters', { Whatever: '长'.repeat(5001) }],
  ['a text of 5001 characters in a list', { texts: ['长'.repeat(5001)] }],
  ['a text of 200,001 characters', '长'.repeat(200_001)],
  ['records in 20 levels', deep(20)],
  ['a list of 20,001 rows', Array(20_001).fill(null)],
])('refuses %s', (_name, content) => {
  expect(() => checkAndCleanRequestFields(content)).toThrow(/\S/)
})

it('removes records and lists from unknown fields', () => {
  const content = [{ Model: { Whatever: { a: 1 }, '': {}, images: ['a.jpg'], note: 'kept' } }]
  checkAndCleanRequestFields(content)
  expect(content).toEqual([{ Model: { note: 'kept' } }])
})

it('turns numbers in text fields into text, and leaves counts and measured values', () => {
  const content = {
    MaterialSealing: {
      MaterialName: 5,
      PositionStr: 5,
      InvoiceNumber: 5,
      TargetValue: 3.5,
      EntryNumber: 36,
      Status: 2,
    },
  }
  checkAndCleanRequestFields(content)
  expect(content.MaterialSealing).toEqual({
    MaterialName: '5',
    PositionStr: '5',
    InvoiceNumber: '5',
    TargetValue: 3.5,
    EntryNumber: 36,
    Status: 2,
  })
})

it('accepts the fields and times that phones send', () => {
  checkAndCleanRequestFields({ ImgBase: `data:image/jpeg;base64,${'A'.repeat(3_000_000)}` })
  checkAndCleanRequestFields({
    ProjectPicTagJson: `[${'{"left":1},'.repeat(9000)}]`,
    BuildingIDStr: 'id,'.repeat(9000),
    TargetValue: 3.5,
  })
  for (const time of [
    1798028310733,
    '2026/12/23 20:30:00',
    '2026-12-23 20:30:00',
    '2026-12-23T12:30:00.000Z',
    '',
    null,
  ]) {
    checkAndCleanRequestFields({
      saveLocalTime: 'k1',
      ProID: 'here',
      UpdateTime: time,
      Status: '1',
      SiteList: [{ RoomID: null }],
      IsMark: [],
      IsOutDate: true,
      OrgType: [3],
    })
  }
})

it.each([
  ['a.jpg', '\xff\xd8\xff\xe0', true],
  ['a.JPG', '<script>', false],
  ['a.png', '\xff\xd8\xff\xe0', true],
  ['a.pdf', '%PDF-1.7', true],
  ['a.pdf', 'GIF89a', false],
  ['a.svg', '<svg onload="steal()">', false],
  ['a.txt', '<script>', true],
])('a file %s with the content %s is what its name says: %s', async (name, content, isGood) => {
  expect(await hasClaimedType(name, Buffer.from(content, 'latin1'))).toBe(isGood)
})
