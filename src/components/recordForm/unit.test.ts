import { expect, it } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import { withoutThoseGone } from './unit'

it.each([
  ['stay where they are at work', 'here', 'gao', ['gao', 'firm', '华建']],
  ['stay where the phone knows nobody of the project', 'new', 'gao', ['gao', 'firm', '华建一局']],
  ['go with a firm that works elsewhere', 'there', 'gao', ['', '', '']],
  ['go without the firm when somebody has left it', 'here', 'li', ['', 'firm', '华建']],
])('those who rectified the last problem %s', async (_case, ProID, RectificationID, expected) => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const firms = [
    { ContractorsID: 'firm', ProID: 'here', ContractorsName: '华建' },
    { ContractorsID: 'other', ProID: 'there', ContractorsName: '中筑' },
  ]
  await DBUtils.sql.create('t_contractors', ['ContractorsID', 'ProID', 'ContractorsName'], firms)
  await DBUtils.sql.create('t_participants', ['AccountID', 'ContractorsID'], {
    AccountID: 'gao',
    ContractorsID: 'firm',
  })
  const last = { ContractorsID: 'firm', ContractorsName: '华建一局', RectificationID }
  const next = { ...last, ...(await withoutThoseGone(ProID, last)) }
  expect([next.RectificationID, next.ContractorsID, next.ContractorsName]).toEqual(expected)
})
