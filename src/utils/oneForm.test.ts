import { expect, it } from 'vitest'
import { inOneForm } from './oneForm'

const SMALL = 'ab12cd34-00ef-4a1b-9c8d-0123456789ab'
const CAPITAL = SMALL.toUpperCase()

it.each([
  ['an id', { ProID: CAPITAL }, { ProID: SMALL }],
  ['several', { PrincipalID: `${CAPITAL},${SMALL},` }, { PrincipalID: `${SMALL},${SMALL},` }],
  ['a list', { rows: [null, [CAPITAL], { ID: CAPITAL }] }, { rows: [null, [SMALL], { ID: SMALL }] }],
  ['an address', `UploadFiles/${CAPITAL}.jpg`, `UploadFiles/${CAPITAL}.jpg`],
  ['a text', { Remark: `${CAPITAL} 已处理` }, { Remark: `${CAPITAL} 已处理` }],
  ['a credential', { SecurityToken: CAPITAL }, { SecurityToken: CAPITAL }],
  [
    'flags',
    { IsOver: '0', IsClosed: 'True', ISRead: 'false', IsDeleted: 1 },
    { IsOver: 0, IsClosed: true, ISRead: false, IsDeleted: 1 },
  ],
  ['a state', { Status: '200', rows: [{ Status: '待定' }] }, { Status: 200, rows: [{ Status: '待定' }] }],
  ['other states', { InspectionStatus: '1', CheckStatus: '2' }, { InspectionStatus: 1, CheckStatus: 2 }],
  ['other short texts', { Floor: '1', IsAcceptance: '3', issue: '0' }, { Floor: '1', IsAcceptance: '3', issue: '0' }],
])('%s', (_, value, expected) => expect(inOneForm(value)).toEqual(expected))
