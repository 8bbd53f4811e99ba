import { expect, it } from 'vitest'
import { normalizeServerValues } from './oneForm'

const SMALL = 'ab12cd34-00ef-4a1b-9c8d-0123456789ab'
const CAPITAL = SMALL.toUpperCase()

it.each([
  ['ids become small', { ProID: CAPITAL }, { ProID: SMALL }],
  ['ids joined by commas become small', { PrincipalID: `${CAPITAL},${SMALL},` }, { PrincipalID: `${SMALL},${SMALL},` }],
  ['ids in lists become small', { rows: [null, [CAPITAL], { ID: CAPITAL }] }, { rows: [null, [SMALL], { ID: SMALL }] }],
  ['an id in an address stays', `UploadFiles/${CAPITAL}.jpg`, `UploadFiles/${CAPITAL}.jpg`],
  ['an id in a text stays', { Remark: `${CAPITAL} 已处理` }, { Remark: `${CAPITAL} 已处理` }],
  ['a credential stays', { SecurityToken: CAPITAL }, { SecurityToken: CAPITAL }],
  [
    'flags become values that are true or false',
    { IsOver: '0', IsClosed: 'True', ISRead: 'false', IsDeleted: 1, IsAcceptance: '3' },
    { IsOver: 0, IsClosed: true, ISRead: false, IsDeleted: 1, IsAcceptance: '3' },
  ],
  [
    'codes, counts and rates become numbers',
    {
      Status: '200',
      EntryNumber: '12.00',
      OnTimeRate: '62.50',
      PassRate: '0.8333333333333334',
      ObjIndex: '-1',
      rows: [{ Status: '待定' }],
    },
    {
      Status: 200,
      EntryNumber: 12,
      OnTimeRate: 62.5,
      PassRate: 0.8333333333333334,
      ObjIndex: -1,
      rows: [{ Status: '待定' }],
    },
  ],
  [
    'times can be read and sorted',
    { CreateTime: '2027-01-08T09:30:00.123', ApplyTime: '2027/1/8 9:30:00', Expiration: '2027-01-08T09:30:00Z' },
    { CreateTime: '2027-01-08 09:30:00', ApplyTime: '2027/01/08 09:30:00', Expiration: '2027-01-08T09:30:00Z' },
  ],
])('%s', (_, value, expected) => expect(normalizeServerValues(value)).toEqual(expected))

it.each([
  ['RoomName', '101'],
  ['Type', '01'],
  ['Type', '9999999999999999'],
  ['InvoiceNumber', '30271600'],
  ['BankNumber', '6222021202013570246'],
  ['IDCard', '510119820413101200'],
  ['AssessAmount', '98000.00'],
  ['ContractNo', '2026/3/1'],
])('a text stays: %s "%s"', (name, text) => expect(normalizeServerValues({ [name]: text })).toEqual({ [name]: text }))

it('a text becomes a number in the fields that services declare as numbers, and only there', () => {
  const sources = import.meta.glob<string>('../services/**/*.ts', { query: '?raw', import: 'default', eager: true })
  const declared = new Map<string, Set<string>>()
  for (const source of Object.values(sources)) {
    for (const [, name, type] of source.matchAll(/\b([A-Z]\w+)\??: (number|string)(?: \| null)?(?=\n|;| })/g))
      declared.set(name!, (declared.get(name!) ?? new Set()).add(type!))
  }
  const wrong = [...declared].filter(
    ([name, [type, other]]) => !other && typeof normalizeServerValues({ [name]: '1' })[name] !== type,
  )
  expect(wrong, 'Add numbers to NUMERIC_ENDINGS in oneForm.ts, and exclude texts there').toEqual([])
})
