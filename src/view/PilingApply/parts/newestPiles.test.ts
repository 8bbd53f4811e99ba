import { expect, it } from 'vitest'
import { ref } from 'vue'
import type { DocumentValues } from '@/components/approval'
import type { PilingApplyModel, PilingApplyResponse } from '@/services/pilingApply'
import { groupPiles, type PileGroup } from './groups'
import { useNewestPiles } from './newestPiles'

type Declared = Record<string, string | null>

const JULY = { IncContractID: 'C', JobStartDate: '2026-07-01', JobEndDate: '2026-07-31' }
const LONGER = { ...JULY, JobEndDate: '2026-08-15' }

/** Piles with the length that was filled in for each; those without await it. */
const response = (declared: Declared, period = JULY) =>
  ({
    PilingApplyModel: period,
    PilingAcceptanceList: Object.keys(declared).map((id) => ({
      PilingAcceptanceID: id,
      PilingNo: `No.${id}`,
      PilingTypeID: 't',
      PilingRadiusID: id === 'z' ? 'wide' : 'r',
    })),
    PilingApplyDetailList: Object.entries(declared).flatMap(([PilingAcceptanceID, ParameterExtValue]) =>
      ParameterExtValue
        ? [{ PilingAcceptanceID, ParameterExtID: 'length', ParameterExtName: '桩长', ParameterExtValue }]
        : [],
    ),
    // The contract has more diameters than the declaration.
    PilingApplyItemList: [{ ParameterExtID: 'other', ImgCount: 9 }],
  }) as unknown as PilingApplyResponse

const shown = (groups: readonly PileGroup[]): Declared =>
  Object.fromEntries(
    groups.flatMap(({ list }) =>
      list.map(({ PilingAcceptanceID, extendObj }) => [PilingAcceptanceID, (extendObj?.length?.value ?? null) as null]),
    ),
  )

interface Case {
  before: Declared
  mine: Declared
  theirs: Declared
  period?: { mine?: typeof JULY; theirs?: typeof JULY }
  isEdit?: boolean
  /** What went up without an answer. */
  sent?: Declared
  /** Both versions, as the question shows them. */
  asks?: [mine: string, theirs: string]
  /** Where a question has two answers, the second one is theirs. */
  joined: [Declared, Declared?]
}

it.each<[string, Case]>([
  [
    'each has filled in another pile',
    {
      before: { a: '1', b: null, c: null },
      mine: { a: '1', b: '2', c: null },
      theirs: { a: '1', b: null, c: '3' },
      joined: [{ a: '1', b: '2', c: '3' }],
    },
  ],
  [
    'one has taken a pile out, the other another one',
    {
      isEdit: true,
      before: { a: '1', b: '2', c: '3' },
      mine: { a: '1', b: '2' },
      theirs: { b: '2', c: '3' },
      joined: [{ b: '2' }],
    },
  ],
  [
    'a pile that was accepted since is declared on the other phone',
    { before: { a: '1' }, mine: { a: '5' }, theirs: { a: '1', z: '9' }, joined: [{ a: '5', z: '9' }] },
  ],
  [
    'both have filled in the same pile differently',
    {
      before: { a: null, b: '1' },
      mine: { a: '2', b: '1' },
      theirs: { a: '3', b: '4' },
      asks: ['No.a 桩长 2', 'No.a 桩长 3'],
      joined: [
        { a: '2', b: '4' },
        { a: '3', b: '4' },
      ],
    },
  ],
  [
    'one has taken out what the other has corrected',
    {
      isEdit: true,
      before: { a: '1', b: '1' },
      mine: { b: '1' },
      theirs: { a: '3', b: '1' },
      asks: ['No.a 未申报', 'No.a 已申报'],
      joined: [{ b: '1' }, { a: '3', b: '1' }],
    },
  ],
  [
    'an attempt had arrived without an answer, and was corrected since',
    { before: { a: '1' }, sent: { a: '2' }, mine: { a: '3' }, theirs: { a: '2' }, joined: [{ a: '3' }] },
  ],
  [
    'one has chosen another period, the other nothing',
    { before: { a: '1' }, mine: { b: '2' }, theirs: { a: '1' }, period: { mine: LONGER }, joined: [{ b: '2' }] },
  ],
  [
    'one has chosen another period, the other has filled in a pile',
    {
      before: { a: '1', b: null },
      mine: { a: '1', b: '2' },
      theirs: { c: '3' },
      period: { theirs: LONGER },
      asks: ['2026-07-01 至 2026-07-31', '2026-07-01 至 2026-08-15'],
      joined: [{ a: '1', b: '2' }, { c: '3' }],
    },
  ],
])('a declaration that was saved on two phones: %s', async (_, each) => {
  const { before, mine, theirs, period = {}, isEdit = false, sent, asks, joined } = each
  for (const [answer, expected] of joined.entries()) {
    const groups = ref(groupPiles(response(before)))
    const newest = useNewestPiles(groups)
    newest.open(response(before))
    const values = { isEdit, photos: [], record: period.mine ?? JULY } as unknown as DocumentValues<PilingApplyModel>
    if (sent) {
      groups.value = groupPiles(response(sent))
      await newest.send(values, () => Promise.reject(new Error('no answer'))).catch(() => undefined)
    }
    groups.value = groupPiles(response(mine))
    const { clashes, settle } = await newest.layOver(values, response(theirs, period.theirs))
    expect(clashes.map((clash) => [clash.mine, clash.theirs])).toEqual(asks ? [asks] : [])
    const { record } = settle(values, answer === 0)
    expect(shown(groups.value)).toEqual(expected)
    expect(record.JobEndDate).toBe((answer ? period.theirs : period.mine)?.JobEndDate ?? JULY.JobEndDate)
  }
})
