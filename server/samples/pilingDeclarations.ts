import { createFillInFields, recalculateFormulaFields } from '../../src/services/pilingApply/fields'
import type { PilingApplyDetail } from '../../src/services/pilingApply/records'
import { organisations, projects, sampleId, NO_ID } from '../company/records'
import { parameterExtensions } from '../dictionaries/records'
import type { Store } from '../store/store'
import { DAY, parseTime, timeWithSlashes } from '../times'
import { incContracts, type StoredContract } from '../work/contracts'
import { pileCounts, piles, pilingDeclarations, type StoredPile } from '../work/piles'
import { addApproval, attachFile } from './parts/approvals'
import { entryOf, pileTypes } from './parts/pileTypes'
import { byMobile, type Person, type Site, sitesOf } from './parts/sites'

const ROLES = '1b8bc9cc-9176-4ee5-b3d1-fde1c96ff692'
const ATTACHMENTS = '1004d7ea-d727-4155-9c13-59fd5348f3fb'
const ROLES_ITEM = '桩基记录申报'
const ITEM_NAME = '桩基记录申报审批'
const RECORD = '打桩施工记录'
const recordId = sampleId(`extension ${ITEM_NAME} ${RECORD}`)

/** The states of a contract's newest declarations, by their number. All others are approved. */
const newest: Record<number, [Status: number, place?: number]> = {
  21: [2, 2],
  22: [255],
  23: [5],
  24: [2, 2],
  25: [2, 1],
  26: [1],
}
export const COUNT = 26
const PILES_EACH = 3

/** Sample values by the names of their fields. Other fields stay empty or are calculated. */
const measured: Record<string, string> = {
  直径: '0.7',
  桩长: '17.5',
  实灌方量: '7.2',
  孔深: '18.1',
  沉渣厚度: '40',
  接头数: '1',
  送桩深度: '0.8',
}

/** Adds the attachment categories, and the roles of approvers for one group. */
function fillSettings(store: Store): void {
  const [group] = store.table(organisations).where({ parentid: NO_ID, name: '澜屿集团' })
  for (const [index, [ParameterExtName, Value]] of (
    [
      ['监理工程师', '[2]'],
      ['甲方工程师', '[1]'],
    ] as const
  ).entries()) {
    store.table(parameterExtensions).put({
      ParameterExtID: sampleId(`extension piling ${ParameterExtName}`),
      ParameterID: ROLES,
      ItemName: ROLES_ITEM,
      ParameterExtName,
      ParameterExtValue: '',
      Value,
      IsMust: false,
      Number: index + 1,
      TopOrgID: group!.id,
    })
  }
  for (const [index, ParameterExtName] of [RECORD, '其他附件'].entries()) {
    store.table(parameterExtensions).put({
      ParameterExtID: index ? sampleId(`extension ${ITEM_NAME} others`) : recordId,
      ParameterID: ATTACHMENTS,
      ItemName: ITEM_NAME,
      ParameterExtName,
      ParameterExtValue: index ? '' : '监理签字的扫描件',
      IsMust: !index,
      Number: index + 1,
    })
  }
}

/** The roles that the project's group defines for approvers. Most groups define none. */
function rolesOf(store: Store, ProID: string) {
  const { TopOrgID } = store.table(projects).get(ProID)!
  return store
    .table(parameterExtensions)
    .where({ ParameterID: ROLES, ItemName: ROLES_ITEM, TopOrgID })
    .map(({ ParameterExtID, ParameterExtName, Value }) => ({ ParameterExtID, ParameterExtName, Value }))
}

function valuesOf(store: Store, { PilingAcceptanceID, PilingTypeID, PilingTypeName }: StoredPile): PilingApplyDetail[] {
  const row = { ItemName: PilingTypeName, PilingAcceptanceID, PilingApplyDetailID: null }
  const entries = store.table(parameterExtensions).where({ ParameterValueID: PilingTypeID, ItemName: '填报字段' })
  const fields = createFillInFields(
    entries,
    (id) => measured[entries.find((entry) => entry.ParameterExtID === id)!.ParameterExtName],
  )
  recalculateFormulaFields(fields)
  const none = { ...row, ParameterExtID: null, ParameterExtName: null, ParameterExtValue: null }
  return fields.length
    ? fields.map(({ ParameterExtID, ParameterExtName, value }) => ({
        ...row,
        ParameterExtID,
        ParameterExtName,
        ParameterExtValue: value,
      }))
    : [none]
}

export function addDeclaration(
  store: Store,
  contract: StoredContract,
  declared: StoredPile[],
  people: Person[],
  number: number,
): void {
  const { IncContractID, ContractName, PartyBID, PartyBName, ProID } = contract
  const [Status, place] = newest[number] ?? [4]
  const id = sampleId(`piling ${IncContractID} ${number}`)
  const end = parseTime(declared.at(-1)!.ApplyTime)!
  // A declaration comes one to nine days after its last pile. More than a week is late.
  const time = end + (1 + ((number * 5) % 9)) * DAY
  const withValues = Status === 1 ? declared.slice(0, 1) : declared
  store.table(pilingDeclarations).put({
    PilingApplyID: id,
    PilingApplyNo: `ZJ-2026-${String(number).padStart(3, '0')}`,
    ProjectID: ProID,
    ProID,
    ProjectName: declared[0]!.ProjectName,
    IncContractID,
    ContractName,
    PartyBID,
    PartyBName,
    IsLast: 0,
    Remark: '',
    Status,
    JobStartDate: `${declared[0]!.ApplyTime.slice(0, 10)} 00:00:00`,
    JobEndDate: `${timeWithSlashes(end).slice(0, 10)} 23:59:59`,
    ApplyTime: timeWithSlashes(time),
    CreateTime: timeWithSlashes(time),
    HeadImgUrl: declared[0]!.HeadImgUrl,
    CreaterID: people[0]!.ID,
    piles: withValues.map(({ PilingAcceptanceID }) => PilingAcceptanceID),
    values: withValues.flatMap((pile) => valuesOf(store, pile)),
  })
  addApproval(store, {
    type: 4,
    id,
    people,
    Status,
    place,
    days: Math.max(0, (Date.now() - time) / DAY),
    images: [declared[0]!.HeadImgUrl],
    roles: rolesOf(store, ProID),
  })
  if (Status === 1) return
  attachFile(store, id, people[0]!, timeWithSlashes(time), { FileItemID: recordId, FileItemName: RECORD, text: RECORD })
}

/** Adds the number of piles that the drawings of a contract show, for each diameter. */
function addCounts(store: Store, { IncContractID, ContractName }: StoredContract): void {
  for (const { id, type, diameters } of pileTypes) {
    for (const [index, diameter] of diameters.entries()) {
      store.table(pileCounts).put({
        PilingApplyItemID: sampleId(`pile count ${IncContractID} ${id} ${diameter}`),
        ItemName: type,
        ImgCount: 60 + index * 24,
        IncContractID,
        ContractName,
        ParameterExtID: entryOf(id, '桩径', diameter),
        ParameterExtName: diameter,
      })
    }
  }
}

const contractsOf = (store: Store, { project: { ProID } }: Site) =>
  store.table(incContracts).where({ ProID, HavePilingImg: true })

export function fill(store: Store): void {
  fillSettings(store)
  for (const site of sitesOf(store)) {
    const [supervisor, engineer] = [
      byMobile(store, site.supervisors, '13800000002'),
      byMobile(store, site.engineers, '13800000001'),
    ]
    for (const contract of contractsOf(store, site)) {
      const firm = site.builders.filter(({ OrgID }) => OrgID === contract.PartyBID)
      const starter = byMobile(store, firm, '13800000003')
      if (!starter || !supervisor || !engineer) continue
      addCounts(store, contract)
      const accepted = store.table(piles).where({ IncContractID: contract.IncContractID })
      for (let number = 1; number <= COUNT; number++) {
        const declared = accepted.slice((number - 1) * PILES_EACH, number * PILES_EACH)
        addDeclaration(store, contract, declared, [starter, supervisor, engineer], number)
      }
    }
  }
}

export function fillMany(store: Store): void {
  const [declaration] = store.table(pilingDeclarations).all()
  for (let number = 1; number <= 20_000; number++) {
    const time = timeWithSlashes(Date.now() - (30 + number / 50) * DAY)
    store.table(pilingDeclarations).put({
      ...declaration!,
      PilingApplyID: sampleId(`many pilings ${number}`),
      PilingApplyNo: `ZJ-2025-${String(number).padStart(5, '0')}`,
      ApplyTime: time,
      CreateTime: time,
      piles: [],
      values: [],
    })
  }
}
