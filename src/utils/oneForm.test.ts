import { expect, it } from 'vitest'
import { normalizeServerValues } from './oneForm'

const serviceSources = import.meta.glob<string>('../services/**/*.ts', {
  query: '?raw',
  import: 'default',
  eager: true,
})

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
    { IsOver: '0', IsClosed: 'True', ISRead: 'false', IsDeleted: 1 },
    { IsOver: 0, IsClosed: true, ISRead: false, IsDeleted: 1 },
  ],
  [
    'codes, counts and rates become numbers, another text stays',
    { Status: '200', OnTimeRate: '62.50', ObjIndex: '-1', rows: [{ Status: '待定' }] },
    { Status: 200, OnTimeRate: 62.5, ObjIndex: -1, rows: [{ Status: '待定' }] },
  ],
  [
    'numbers that are texts stay',
    { InvoiceNumber: '30271600', AssessAmount: '98000.00', ProblemLevel: '1', Type: '01' },
    { InvoiceNumber: '30271600', AssessAmount: '98000.00', ProblemLevel: '1', Type: '01' },
  ],
  [
    'times can be read and sorted',
    { CreateTime: '2027-01-08T09:30:00.123', ApplyTime: '2027/1/8 9:30:00', Expiration: '2027-01-08T09:30:00Z' },
    { CreateTime: '2027-01-08 09:30:00', ApplyTime: '2027/01/08 09:30:00', Expiration: '2027-01-08T09:30:00Z' },
  ],
  [
    'other short texts stay',
    { Floor: '1', IsAcceptance: '3', issue: '0' },
    { Floor: '1', IsAcceptance: '3', issue: '0' },
  ],
])('%s', (_, value, expected) => expect(normalizeServerValues(value)).toEqual(expected))

/** The fields of the server's records that services declare with this type. Leaves out ids, which are texts. */
const fieldsOfType = (type: string) =>
  Object.values(serviceSources)
    .flatMap((source) => [...source.matchAll(new RegExp(`^ +([A-Z]\\w+)\\??: ${type}( \\| null)?$`, 'gm'))])
    .map(([, name]) => name!)
    .filter((name) => !name.endsWith('ID'))

it('a text becomes a number in the fields that services declare as numbers, and only there', () => {
  const [numbers, texts] = [fieldsOfType('number'), fieldsOfType('string')]
  const read = (name: string) => typeof normalizeServerValues({ [name]: '1' })[name]
  const wrong = [
    ...numbers.filter((name) => !texts.includes(name) && read(name) !== 'number'),
    ...texts.filter((name) => !numbers.includes(name) && read(name) !== 'string'),
  ]
  expect(wrong, 'fields that are missing in fieldTypes.ts').toEqual([])
})
