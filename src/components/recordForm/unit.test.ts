import { expect, it } from 'vitest'
import { shell } from '@shell'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import { withoutThoseGone } from './unit'

it.each([
  ['stay where they are at work', 'here', 'gao', ['gao', 'firm']],
  ['stay where the phone knows nobody of the project', 'new', 'gao', ['gao', 'firm']],
  ['go with a firm that works elsewhere', 'there', 'gao', ['', '']],
  ['go without the firm when somebody has left it', 'here', 'li', ['', 'firm']],
])('those who rectified the last problem %s', async (_case, ProID, RectificationID, expected) => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  const firms = [
    { ContractorsID: 'firm', ProID: 'here' },
    { ContractorsID: 'other', ProID: 'there' },
  ]
  await DBUtils.sql.create('t_contractors', ['ContractorsID', 'ProID'], firms)
  await DBUtils.sql.create('t_participants', ['AccountID', 'ContractorsID'], {
    AccountID: 'gao',
    ContractorsID: 'firm',
  })
  const last = { ContractorsID: 'firm', RectificationID }
  const next = { ...last, ...(await withoutThoseGone(ProID, last)) }
  expect([next.RectificationID, next.ContractorsID]).toEqual(expected)
})
