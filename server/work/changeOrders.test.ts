/*
 * Checks that two firms that share one design change are kept apart. The test writes a notice for
 * both contracts straight into the store and issues its orders, then sends requests as the owner
 * and as each firm. What a firm can list, complete and read must follow from its own order,
 * although both see the same notice.
 */
import { expect, it } from 'vitest'
import type { ChangeCompletionModel, SynergyCommand } from '../../src/services/changeOrders/records'
import { CONTRACTOR, OWNER, SampleCompany } from '../../tests/support/sampleCompany'
import { memberships } from '../company/records'
import { changeNotices, issueSynergyCommands } from './changeOrders'
import { incContracts } from './contracts'

const FOREMAN = '13800000004'

it('each firm of a design change sees only its own order, and can complete only that one', async () => {
  const company = await SampleCompany.create()
  const {
    store,
    project: { ProID },
  } = company
  const contractOf = (Mobile: string) => {
    // Finds the contract through the organisation of the account's first membership, which has to
    // be party B.
    const { OrgID } = store.table(memberships).where({ AccountID: company.accountOf(Mobile) })[0]!
    return store.table(incContracts).where({ ProID, PartyBID: OrgID })[0]!
  }
  const firms = [CONTRACTOR, FOREMAN]
  const contracts = firms.map(contractOf)
  // The notice doesn't pass through an approval here, so the test has to issue the orders itself.
  // Both contract IDs go into one field, separated by a comma, as `contractsOf` reads them.
  const notice = store.change(() => {
    const [known] = store.table(changeNotices).where({ ProID, ChangeType: 2, Status: 4 })
    const IncContractID = contracts.map((each) => each.IncContractID).join(',')
    const both = store.table(changeNotices).put({ ...known!, EngineeringContactID: 'both', IncContractID })
    issueSynergyCommands(store, both)
    return both
  })
  const orders = company.sender('SynergyCommand')
  const completions = company.sender('EngineeringComplete')
  const ordersOf = async (who: string) =>
    (await orders<SynergyCommand[]>(who, 'List', { EngineeringContactID: 'both' })).PostContent
  const complete = (who: string, { SynergyCommandID }: SynergyCommand, Status = 2) =>
    completions<string>(who, 'Create', {
      CompleteModel: { EngineeringContactID: 'both', SynergyCommandID, ChangeType: 2, ProID: notice.ProID, Status },
      CompleteItemList: [],
      WorkFlowModel: {
        WorkFlowNodeList: [who, OWNER].map((number) => ({ AccountID: company.accountOf(number), AccountName: '' })),
        RtAccountList: [],
      },
    })

  // The owner sees both orders, which proves that the shorter lists of the firms are due to
  // visibility.
  expect(await ordersOf(OWNER)).toHaveLength(2)
  const own = await Promise.all(firms.map(ordersOf))
  expect(own.map((list) => list.map(({ ContractName }) => ContractName))).toEqual(
    contracts.map(({ ContractName }) => [ContractName]),
  )
  // The lists keep the sequence of `firms`, so `first` belongs to the contractor and `second` to
  // the foreman.
  const [first, second] = own.flat() as [SynergyCommand, SynergyCommand]
  // The status makes no difference, since `checkOrder` looks up a named order in the asker's view
  // even for a draft.
  for (const Status of [1, 2])
    expect(await complete(CONTRACTOR, second, Status)).toMatchObject({ State: 2, Msg: '指令单不存在' })
  // The second completion must succeed although the notice already has one, because only a
  // completion of the same order blocks another.
  for (const [who, order] of [
    [CONTRACTOR, first],
    [FOREMAN, second],
  ] as const) {
    const { State, PostContent: id } = await complete(who, order)
    expect(State).toBe(1)
    const read = async (reader: string) =>
      (await completions<ChangeCompletionModel | null>(reader, 'GetEngineeringCompleteModel', id)).PostContent
    // The notice names two contracts, but the completion shows only that of its order.
    expect((await read(OWNER))!.IncContractList).toMatchObject([{ ContractName: order.ContractName }])
    // The other firm sees the notice but not this order, and so not the completion either.
    expect(await read(who === FOREMAN ? CONTRACTOR : FOREMAN)).toBeNull()
  }
})
