import { beforeAll, expect, it } from 'vitest'
import type { PileMark, PileRecord } from '../../src/services/pileFoundation/records'
import { CONTRACTOR, OWNER, SampleCompany } from '../../tests/support/sampleCompany'
import { isDeclarationSubmitted, pileDrawings, pilingDeclarations } from './piles'

let company: SampleCompany
beforeAll(async () => {
  company = await SampleCompany.create()
})

it('a pile that is sent again after a lost response is accepted once, and only its author deletes it, unless it was declared', async () => {
  const send = company.sender('PilingAcceptance')
  const drawing = company.store.table(pileDrawings).where({ ProID: company.project.ProID })[0]!
  const { ProjectPicID } = drawing
  const marks = async () =>
    (await send<PileMark[]>(OWNER, 'GetProjectPicTagJsonList2', { ProjectPicID, IsDeleted: false })).PostContent
  const before = await marks()
  const wish = (PilingNo: string, place = '{"left":26.666666666666668,"top":5}') => ({
    PilingAcceptanceModel: {
      ProjectPicID,
      PilingNo,
      PilingTypeID: '3',
      PilingTypeName: '水泥搅拌桩',
      PilingRadiusID: 'r',
      PilingRadiusName: 'Φ500',
      PileMachineNo: 'ZJ-01',
      ApplyTime: '2026/12/23 10:00:00',
      ProjectPicTagJson: place,
    },
    PilingAcceptanceImgList: [{ PicUrl: 'a.jpg', Number: 0 }],
  })
  expect(await send(CONTRACTOR, 'Create', wish('N1', '{"left":"1"}'))).toMatchObject({ State: 2, Msg: '桩位标记有误' })
  const { PostContent: id } = await send<string>(CONTRACTOR, 'Create', wish('N1'), 'k')
  expect((await send(CONTRACTOR, 'Create', wish('N2'), 'k')).PostContent).toBe(id)
  expect(await marks()).toEqual([...before, { Key: id, Status: 1, Value: '{"left":26.666666666666668,"top":5}' }])
  const { PostContent: record } = await send<PileRecord>(OWNER, 'GetPilingAcceptanceResponseModel', id)
  expect(record).toMatchObject({
    PilingAcceptanceModel: { PilingNo: 'N2', Status: 1, HeadImgUrl: 'a.jpg', ContractName: drawing.ContractName },
    PilingAcceptanceImgList: [{ PicUrl: 'a.jpg', PilingAcceptanceID: id }],
  })

  expect(await send(OWNER, 'Delete', id)).toMatchObject({ State: 2, Msg: '只能删除自己登记的桩基' })
  const declared = await Promise.all(
    before.filter(({ Status }) => Status === 2).map(({ Key }) => send(CONTRACTOR, 'Delete', Key)),
  )
  expect(declared.map(({ State, Msg }) => [State, Msg])).toContainEqual([2, expect.stringMatching(/申报，不能删除$/)])
  expect(declared.every(({ State }) => State === 2)).toBe(true)
  const deletions = [await send(CONTRACTOR, 'Delete', id), await send(CONTRACTOR, 'Delete', id)]
  expect(deletions.map(({ State }) => State)).toEqual([1, 1])
  expect(await marks()).toEqual(before)

  // The author still has the pile as a draft, because a response was lost, and sends it again.
  await send(CONTRACTOR, 'Create', wish('N3'), 'k')
  expect(await marks()).toHaveLength(before.length + 1)
  const declarations = company.store.table(pilingDeclarations)
  const { PilingApplyID, piles } = declarations
    .where({ IncContractID: drawing.IncContractID })
    .find(isDeclarationSubmitted)!
  const declare = (named: string[]) => company.store.change(() => declarations.update(PilingApplyID, { piles: named }))
  declare([...piles, id])
  const attempts = [
    await send(CONTRACTOR, 'Create', wish('N3'), 'k'),
    await send(CONTRACTOR, 'Create', wish('N4'), 'k'),
  ]
  expect(attempts.map(({ State }) => State)).toEqual([1, 2])
  declare(piles)
  await send(CONTRACTOR, 'Delete', id)
  expect(await marks()).toEqual(before)
})
