/*
 * Checks that two people can edit the same record at once without either losing work. Each entry
 * of a table names the people, finds a record and tells how an answer becomes what is sent. One
 * test body runs for each entry: both changes start from the same answer, the second person saves,
 * and the first merges with the newest answer before saving. The cases share one sample company,
 * so what one case saves stays in its store.
 */
import { expect, it } from 'vitest'
import { layOver } from '../src/utils/threeWay'
import { CONTRACTOR, OWNER, SampleCompany, SUPERVISOR } from '../tests/support/sampleCompany'
import { designProblems } from './work/designInspections'
import { inspectionBatches } from './work/inspectionBatches'
import { materialAcceptances } from './work/materialAcceptances'
import { measurements } from './work/measurements'
import { watches } from './work/sideStations/watches'
import { siteWorkers } from './work/siteWorkers'

const [MANAGER, DIRECTOR, COLLEAGUE] = ['13800000005', '13800000006', '13800000008']
const company = await SampleCompany.founded()
const { store, accountOf, project: { ProID } } = company
/**
 * The first group is greedy, so the split is at the last slash:
 * 'Antiepidemic/PersonnelRecord/Update' gives the controller 'Antiepidemic/PersonnelRecord' and
 * the action 'Update'.
 */
const send = <Content>(who: string, address: string, content: unknown) => {
  const [, controller = '', action = ''] = /^(.+)\/(\w+)$/.exec(address)!
  return company.sender(controller)<Content>(who, action, content)
}

/**
 * A value of type never fits any type, so fields of an answer can be passed on without casts.
 */
type Fields = Record<string, never>
/** A record as it is answered, in whatever shape. */
type Found = Record<string, Fields & Fields[]>

interface Shared {
  /**
   * The second person saves first, so the first is the one who has to merge.
   */
  people: [string, string]
  /** The record, and the actions that read and save it. */
  id: () => string
  read: string
  save: string
  /** What goes up of what was answered. */
  sent: (found: Found) => unknown
  /** Two texts in one part of it: each person changes one. */
  texts: [part: string, one: string, other: string]
}

const kinds: Record<string, Shared> = {
  'site worker': {
    people: [CONTRACTOR, OWNER], id: () => store.table(siteWorkers).where({ ProjectID: ProID })[0]!.PRID,
    read: 'Antiepidemic/PersonnelRecord/GetDetaile', save: 'Antiepidemic/PersonnelRecord/Update',
    sent: found => ({ ...found, PRID: found.PersonnelRecordModel!.PRID }), texts: ['PersonnelRecordModel', 'Mobile', 'Imgs'],
  },
  'material application': {
    people: [CONTRACTOR, OWNER], id: () => store.table(materialAcceptances).where({ ProjectID: ProID, Status: 1 })[0]!.MaterialAcceptanceID,
    read: 'MaterialAcceptance/Getpr_MaterialAcceptanceModel', save: 'MaterialAcceptance/Update',
    // The save action takes both parts under other names than the read action gives them.
    sent: ({ MaterialAcceptanceModel, ItemList }) => ({ MaterialAcceptance: MaterialAcceptanceModel, MaterialAcceptanceItemList: ItemList }),
    texts: ['ItemList', 'Spec', 'BrandName'],
  },
  'design problem': {
    people: [MANAGER, DIRECTOR], id: () => store.table(designProblems).where({ ParentProjectID: ProID, Status: 4 })[0]!.DesignInspectionCheckProblemID,
    read: 'DesignInspectionCheckProblem/GetDesignInspectionCheckProblemInfos', save: 'DesignInspectionCheckProblem/UpdateProblem',
    // The images are answered per entry of BaseInfoModel but go up as one list: entries with [a,
    // b] and [c] become [a, b, c].
    sent: ({ CheckProblemModel, BaseInfoModel }) =>
      ({ CheckProblemModel, BaseInfoModel: { ProblemImagesList: (BaseInfoModel as Fields[]).flatMap(({ ProblemImagesList }) => ProblemImagesList) } }),
    texts: ['CheckProblemModel', 'ProblemDescription', 'Solution'],
  },
  measurement: {
    people: [SUPERVISOR, COLLEAGUE], id: () => store.table(measurements).where({ ProID }).find(({ MeasureModel }) => MeasureModel.CheckObj === 2)!.MeasureID,
    read: 'Measure/GetSingleDetails', save: 'Measure/Save', sent: found => found, texts: ['MeasureModel', 'Description', 'MeasureItemName'],
  },
  'special inspection': {
    people: [OWNER, MANAGER],
    // Also changes the record: both people become its principals, as accounts joined by a comma.
    // It must therefore run before the record is first read.
    id() {
      const { InspectionBatchID } = store.table(inspectionBatches).where({ ProID })[0]!
      store.change(() => store.table(inspectionBatches).update(InspectionBatchID, { PrincipalID: [OWNER, MANAGER].map(accountOf).join() }))
      return InspectionBatchID
    },
    read: 'InspectionBatch/GetSingle', save: 'InspectionBatch/Update', sent: ({ InspectionBatchModel }) => InspectionBatchModel,
    texts: ['InspectionBatchModel', 'InspectionBatchName', 'Note'],
  },
  'side station': {
    people: [SUPERVISOR, COLLEAGUE],
    id: () => store.table(watches).where({ ProjectID: ProID }).find(({ people, end }) =>
      end.Status !== 255 && [SUPERVISOR, COLLEAGUE].every(who => people.includes(accountOf(who))))!.SupervisorLogID,
    read: 'Engineering/SupervisorLog/Get', save: 'Engineering/SupervisorLog/Update', sent: found => ({ ...found, CheckProblemList: [] }),
    texts: ['SupervisorLog', 'Remark', 'ProjectPicTagJson'],
  },
}

it.each(Object.entries(kinds))('two people save one %s, and what each has changed stands', async (name, kind) => {
  const { people: [one, other], read, save, sent, texts: [part, field, otherField] } = kind
  const id = kind.id()
  const open = async (who: string) => (await send<Found>(who, read, id)).PostContent
  const change = (found: Found, text: string, value: string) => {
    // The copy leaves the answer untouched, since the merge needs it as the common base.
    const copy = structuredClone(found)
    const fields = copy[part]!
    // ItemList is an array, so both texts go into its first line. The merge must then combine two
    // changes within one line.
    Object.assign(Array.isArray(fields) ? fields[0]! : fields, { [text]: value })
    return copy
  }
  const before = await open(one)
  const mine = change(before, field, `${name} 1`)
  expect(await send(other, save, sent(change(before, otherField, `${name} 2`)))).toMatchObject({ State: 1 })
  // By now the newest answer holds text 2 and mine holds text 1. Comparing both with before shows
  // which side changed which field.
  const { value, clashes } = layOver(before, mine, await open(one), line => line.MaterialAcceptanceItemID)
  expect(clashes).toEqual([])
  expect(await send(one, save, sent(value))).toMatchObject({ State: 1 })
  const now = JSON.stringify(await open(other))
  // Leaves only the texts that are missing, so a failure names the change that was lost.
  expect([`${name} 1`, `${name} 2`].filter(text => !now.includes(text))).toEqual([])
})
