/*
 * Takes one waiting observation of the sample project through its review: a refused outsider, the
 * reviewer's rejection, a repeat of it with another opinion, and a late second decision. The steps
 * build on each other, so their order matters. At the end, the lists, the stored row, the open
 * tasks and the messages must agree.
 */
import { beforeAll, expect, it } from 'vitest'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../../tests/support/sampleCompany'
import { foundationPits } from './foundationPits'
import { sentMessages, userTasks } from './tasks'

let company: SampleCompany
beforeAll(async () => {
  company = await SampleCompany.create()
})

it('only the reviewer decides on an observation, only once, and its author and those with a copy get a message', async () => {
  const send = company.sender('Engineering/FoundationPit')
  const { store } = company
  const pit = store.table(foundationPits).where({ ProID: company.project.ProID, Status: 1 })[0]!
  const { FoundationPitID } = pit
  const wish = { FoundationPitID, Opinion: '请复测' }
  const listed = async (number: string, State: number) => {
    const { PostContent } = await send<{ Items: { FoundationPitID: string }[] }>(number, 'GetAppPageList', {
      State,
      IsDeleted: 0,
      OrderBy: 'CreateTime desc',
    })
    return PostContent.Items.some((row) => row.FoundationPitID === FoundationPitID)
  }
  // The results stand in tab order: waiting for this person's review, decided by this person,
  // received as a copy.
  const tabs = (number: string) => Promise.all([1, 2, 3].map((tab) => listed(number, tab)))

  expect(await tabs(OWNER)).toEqual([true, false, false])
  expect(await send(SUPERVISOR, 'NotPassed', wish)).toMatchObject({ State: 2, Msg: '您不是该记录的审核人' })
  // The last argument identifies the request. Using 'first' again makes the next call a repeat,
  // while 'second' counts as a new decision and is refused.
  expect(await send(OWNER, 'NotPassed', wish, 'first')).toMatchObject({ State: 1 })
  // The response was lost, and the reviewer sends another opinion.
  expect(await send(OWNER, 'NotPassed', { ...wish, Opinion: '数据异常，请复测' }, 'first')).toMatchObject({ State: 1 })
  expect(await send(OWNER, 'Passed', wish, 'second')).toMatchObject({ State: 8, Msg: '该记录已审核' })

  expect(store.table(foundationPits).get(FoundationPitID)).toMatchObject({ Status: 3, Opinion: '数据异常，请复测' })
  expect([await tabs(OWNER), await tabs(SUPERVISOR)]).toEqual([
    [false, true, false],
    [false, false, true],
  ])
  expect(store.table(userTasks).where({ BusinessTableID: FoundationPitID, Status: 1 })).toEqual([])
  const heard = store
    .table(sentMessages)
    .all()
    .filter(({ message }) => message.ID === FoundationPitID && message.Title === '基坑监测审核不通过')
  // The order counts too: the author comes first, then the holder of a copy. Two entries also
  // prove that the repeat sent no further messages.
  expect(heard.map(({ AccountID }) => AccountID)).toEqual([CONTRACTOR, SUPERVISOR].map(company.accountOf))
})
