import { expect, it, vi } from 'vitest'
import '../../../tests/support/memoryPhone'
import { http } from '@/app/request'
import { readOwnSubmittedAnswers } from '.'

it('recalled answers are left out; those of a server without `SubmitResult` count as submitted', async () => {
  const InfoGetFillDetailsList = [
    { IGTDSID: 'a', SubmitResult: 1 },
    { IGTDSID: 'b', SubmitResult: 0 },
    { IGTDSID: 'c' },
  ]
  vi.spyOn(http, 'post').mockResolvedValue({ data: { State: 1, PostContent: [{ InfoGetFillDetailsList }] } })
  const [row] = await readOwnSubmittedAnswers('task')
  expect(row!.InfoGetFillDetailsList.map(({ IGTDSID }) => IGTDSID)).toEqual(['a', 'c'])
})
