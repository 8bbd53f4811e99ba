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
    { IsOver: '0', IsClosed: 'True', ISRead: 'false', IsDeleted: 1 },
    { IsOver: 0, IsClosed: true, ISRead: false, IsDeleted: 1 },
  ],
  [
    'a state becomes a number, another text stays',
    { Status: '200', rows: [{ Status: '待定' }] },
    { Status: 200, rows: [{ Status: '待定' }] },
  ],
  [
    'states in other fields become numbers',
    { InspectionStatus: '1', CheckStatus: '2' },
    { InspectionStatus: 1, CheckStatus: 2 },
  ],
  [
    'other short texts stay',
    { Floor: '1', IsAcceptance: '3', issue: '0' },
    { Floor: '1', IsAcceptance: '3', issue: '0' },
  ],
])('%s', (_, value, expected) => expect(normalizeServerValues(value)).toEqual(expected))
