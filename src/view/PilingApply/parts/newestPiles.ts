import { type Ref, toRaw } from 'vue'
import { nextTask } from '@shell/tasks'
import { signedInUser } from '@/app/permissions'
import { refusalOf } from '@/app/request'
import type { DocumentValues } from '@/components/approval'
import type { Beside } from '@/components/form/newest'
import { isOwner } from '@/config/organisations'
import type { PileValues, PilingApplyModel, PilingApplyResponse } from '@/services/pilingApply'
import { dayText } from '@/utils'
import { type Clash, isSame } from '@/utils/threeWay'
import type { PilePhoto } from './body'
import { groupPiles, type PileGroup, recordedValues, type ValuedPile } from './groups'

type Values = DocumentValues<PilingApplyModel>
type Entry = PileValues | null | undefined

/** A declaration as somebody has it. What was filled in stays the same object until it is filled in anew: nothing is copied. */
interface Version {
  /** The contract and the period whose piles it gathers. */
  scope: Partial<PilingApplyModel>
  /** By pile, and by diameter the count of the drawings. */
  entries: ReadonlyMap<string, Entry>
}

const scopeOf = ({
  IncContractID,
  ContractName,
  PartyBID,
  PartyBName,
  JobStartDate,
  JobEndDate,
}: PilingApplyModel): Partial<PilingApplyModel> => ({
  IncContractID,
  ContractName,
  PartyBID,
  PartyBName,
  JobStartDate: dayText(JobStartDate),
  JobEndDate: dayText(JobEndDate),
})

const isSameScope = (one: Version, other: Version) =>
  (['IncContractID', 'JobStartDate', 'JobEndDate'] as const).every((field) => one.scope[field] === other.scope[field])

function differing(one: PileValues, other: PileValues): string | undefined {
  const differs = (field: string) => !isSame(one[field]?.value, other[field]?.value)
  return Object.keys(one).find(differs) ?? Object.keys(other).find((field) => !(field in one) && differs(field))
}

/** A pile that awaits its values isn't declared, like one that was taken out. */
const isSameEntry = (one: Entry, other: Entry) =>
  one === other || (one && other ? differing(one, other) === undefined : !one && !other)

const isSameVersion = (one: Version, other: Version) =>
  isSameScope(one, other) &&
  [...new Set([...one.entries.keys(), ...other.entries.keys()])].every((id) =>
    isSameEntry(one.entries.get(id), other.entries.get(id)),
  )

/** Whose version counts, by what the declaration was before. */
function judge<Part>(mine: Part, theirs: Part, before: readonly Part[], isSame: (one: Part, other: Part) => boolean) {
  if (isSame(mine, theirs) || before.some((old) => isSame(theirs, old))) return 'mine'
  return before.every((old) => isSame(mine, old)) ? 'theirs' : 'both'
}

const countOf = (count: unknown): Entry =>
  count ? { count: { name: '图纸总桩数', value: count as string | number } } : null

const versionOf = (record: PilingApplyModel, groups: readonly PileGroup[]): Version => ({
  scope: scopeOf(record),
  entries: new Map(
    groups.flatMap(({ PilingRadiusID, ImgCount, list }) => [
      [PilingRadiusID, countOf(ImgCount)] as const,
      ...list.map((pile) => [toRaw(pile).PilingAcceptanceID, toRaw(pile).extendObj] as const),
    ]),
  ),
})

/** Piles that this form has never shown, and can't, are none of its business. */
function storedVersion(response: PilingApplyResponse, known: readonly Version[]): Version {
  const offered = new Set(response.PilingAcceptanceList?.map(({ PilingAcceptanceID }) => PilingAcceptanceID))
  const counts = (response.PilingApplyItemList ?? []).map(
    ({ ParameterExtID, ImgCount }) => [ParameterExtID, countOf(ImgCount)] as const,
  )
  return {
    scope: scopeOf(response.PilingApplyModel!),
    entries: new Map<string, Entry>(
      [...counts, ...recordedValues(response.PilingApplyDetailList)].filter(
        ([id]) => offered.has(id) || known.some(({ entries }) => entries.has(id)),
      ),
    ),
  }
}

/** The groups with what somebody else has declared or taken out. */
function withEntries(
  groups: readonly PileGroup[],
  taken: ReadonlyMap<string, Entry>,
  response: PilingApplyResponse,
  isDraft: boolean,
): PileGroup[] {
  const left = new Map(taken)
  const joined = groups.map((group) => ({
    ...group,
    ImgCount: taken.has(group.PilingRadiusID)
      ? (taken.get(group.PilingRadiusID)?.count?.value ?? null)
      : group.ImgCount,
    list: group.list.map(toRaw).flatMap((pile): ValuedPile[] => {
      const { PilingAcceptanceID: id } = pile
      if (!taken.has(id)) return [pile]
      left.delete(id)
      const extendObj = taken.get(id) ?? null
      return extendObj || isDraft ? [{ ...pile, extendObj }] : []
    }),
  }))
  for (const group of groups) left.delete(group.PilingRadiusID)
  if (![...left.values()].some(Boolean)) return joined
  for (const theirs of groupPiles(response)) {
    const list = theirs.list.filter(({ PilingAcceptanceID }) => left.get(PilingAcceptanceID))
    const own = joined.find(
      (group) => group.PilingTypeID === theirs.PilingTypeID && group.PilingRadiusID === theirs.PilingRadiusID,
    )
    if (own) {
      const known = new Set(own.allSubList.map(({ PilingAcceptanceID }) => PilingAcceptanceID))
      own.list.push(...list)
      own.allSubList = [...own.allSubList, ...list.filter(({ PilingAcceptanceID }) => !known.has(PilingAcceptanceID))]
    } else if (list.length) joined.push({ ...theirs, list })
  }
  return joined
}

/**
 * The piles of a stored declaration, which its author may have filled in on another phone, too. Their thousands of values
 * stand beside those of the form, and are compared pile by pile.
 */
export function useNewestPiles(groups: Ref<PileGroup[]>) {
  let stored: Version | undefined
  /** What went up without an answer, and may have arrived. */
  let sent: Version | undefined
  const current = (record: PilingApplyModel) => versionOf(record, toRaw(groups.value))

  /** Both versions of the first value that differs, as the question shows them. */
  function clashOf(id: string, mine: Entry, theirs: Entry, { PilingAcceptanceList }: PilingApplyResponse): Clash {
    const isIt = ({ PilingAcceptanceID }: { PilingAcceptanceID: string }) => PilingAcceptanceID === id
    const pile = PilingAcceptanceList?.find(isIt) ?? groups.value.flatMap(({ list }) => list).find(isIt)
    const field = mine && theirs && differing(mine, theirs)
    const textOf = (entry: Entry) => {
      const value = entry
        ? field && `${(mine?.[field] ?? theirs?.[field])!.name} ${entry[field]?.value ?? ''}`
        : '未申报'
      return [pile?.PilingNo, value || '已申报'].filter(Boolean).join(' ')
    }
    return { path: 'piles', mine: textOf(mine), theirs: textOf(theirs) }
  }

  /** Piles of different contracts or periods don't mix: all of them are one person's. */
  function layWhole(mine: Version, theirs: Version, before: readonly Version[], response: PilingApplyResponse) {
    const verdict = judge(mine, theirs, before, isSameVersion)
    const textOf = ({ scope }: Version) =>
      mine.scope.IncContractID === theirs.scope.IncContractID
        ? `${scope.JobStartDate} 至 ${scope.JobEndDate}`
        : (scope.ContractName ?? '')
    return {
      clashes: verdict === 'both' ? [{ path: 'piles', mine: textOf(mine), theirs: textOf(theirs) }] : [],
      settle(joined: Values, isMine: boolean): Values {
        const isKept = verdict === 'mine' || (verdict === 'both' && isMine)
        if (!isKept) groups.value = groupPiles(response)
        return {
          ...joined,
          record: { ...joined.record, ...(isKept ? mine : theirs).scope },
          photos: isKept ? joined.photos : joined.photos.filter((photo: PilePhoto) => !photo.PilingAcceptanceID),
        }
      },
    }
  }

  function layEach(
    mine: Version,
    theirs: Version,
    before: readonly Version[],
    response: PilingApplyResponse,
    isDraft: boolean,
  ) {
    const taken = new Map<string, Entry>()
    const disputed = new Map<string, Entry>()
    const isOwners = isOwner(signedInUser())
    for (const id of new Set([...mine.entries.keys(), ...theirs.entries.keys()])) {
      const [own, other] = [mine.entries.get(id), theirs.entries.get(id)]
      const olds = before.map(({ entries }) => entries.get(id))
      const verdict = judge(own, other, olds, isSameEntry)
      // Once a count is set, only the owner corrects it.
      if (verdict === 'theirs' || (verdict === 'both' && other?.count && !isOwners)) taken.set(id, other)
      else if (verdict === 'both') disputed.set(id, other)
    }
    const [first] = disputed
    return {
      clashes: first ? [clashOf(first[0], mine.entries.get(first[0]), first[1], response)] : [],
      settle(joined: Values, isMine: boolean): Values {
        const changes = isMine ? taken : new Map([...taken, ...disputed])
        if (changes.size) groups.value = withEntries(groups.value, changes, response, isDraft)
        const known = new Set(joined.photos.flatMap(({ ID, target }) => (ID ? [target] : [])))
        // What was filled in on the other phone has brought the photos of its pile.
        const photos = joined.photos.filter(
          ({ PilingAcceptanceID: id, target }: PilePhoto) => !id || !(changes.has(id) || known.has(target)),
        )
        return { ...joined, photos }
      },
    }
  }

  return {
    open(response: PilingApplyResponse) {
      stored = current(response.PilingApplyModel!)
    },
    async send<Answer>({ record }: Values, post: () => Promise<Answer>): Promise<Answer> {
      const version = current(record)
      try {
        return await post()
      } catch (error) {
        if (!refusalOf(error)) sent = version
        throw error
      }
    },
    async layOver(values: Values, response: PilingApplyResponse): Promise<Beside<Values>> {
      const before = [stored!, ...(sent ? [sent] : [])]
      const mine = current(values.record)
      // On a slow phone either takes its time: taps come through between them.
      await nextTask()
      const theirs = storedVersion(response, [stored!, mine])
      await nextTask()
      const { clashes, settle } =
        values.isEdit || isSameScope(mine, theirs)
          ? layEach(mine, theirs, before, response, !values.isEdit)
          : layWhole(mine, theirs, before, response)
      return {
        clashes,
        settle(joined, isMine) {
          ;[stored, sent] = [theirs, undefined]
          return settle(joined, isMine)
        },
      }
    },
  }
}
