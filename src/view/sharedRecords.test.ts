import { type AxiosAdapter, AxiosError } from 'axios'
import { beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, getCurrentScope } from 'vue'
import { type FormField, shell } from '@shell'
import { accounts, memberships, projects } from '../../server/company/records'
import { inspectionTemplateClasses, inspectionItems } from '../../server/dictionaries/records'
import { fillSamples } from '../../server/samples/fill'
import { Store } from '../../server/store/store'
import { designProblems } from '../../server/work/designInspections'
import { inspectionBatchDetails, inspectionBatches } from '../../server/work/specialInspection'
import { materialAcceptances } from '../../server/work/materialAcceptances'
import { materialSealings } from '../../server/work/materialSealings'
import { measurements } from '../../server/work/measuredQuantity'
import { preventionStockCounts } from '../../server/work/preventionStocks'
import { stationRecords } from '../../server/work/stationManagement/watches'
import { healthChecks, siteWorkers } from '../../server/work/siteWorkers'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { MemoryServer } from '../../tests/support/memoryServer'
import { EventUtil } from '@/app/events'
import type { UserRecord } from '@/app/permissions'
import { http, installRequestLayer, post } from '@/app/request'
import { Expansion } from '@/config/expansion'
import { DBUtils } from '@/db'
import { NativeUI } from '@/native/ui'
import { AntiepidemicDetectionInformationUpdate, type DetectionRecord } from '@/services/epidemicPrevention'
import { SEALED_SAMPLE_STATUS } from '@/services/materialSealing'
import { storeCurrentProject } from '@/services/projects'
import { downloadInspectionBatches } from '@/services/specialInspection'
import { SupervisorLogSynchronizeMyList } from '@/services/stationManagement/copies'
import { toEditableHealthCheck, createNewestHealthCheckReader } from './DailyCheck/parts/correction'
import { useHealthCheckDialog } from './DailyCheck/parts/healthCheck'
import { useWorkerRegistrationForm } from './DailyCheck/parts/registrationForm'
import { useDesignProblemForm } from './DesignChecking/parts/designForm'
import { useMaterialStockForm } from './EpidemicPreventionMaterials/parts/stockForm'
import { useMaterialApplicationForm } from './MaterialAcceptance/parts/applicationForm'
import { useSealedSampleForm } from './MaterialAcceptance/parts/sampleForm'
import { useMeasureForm } from './MeasuredRealQuantity/parts/measureForm'
import { useInspectionBatchForm } from './SpecialInspection/parts/batchForm'
import { useCheckItemResult } from './SpecialInspection/parts/itemResult'
import { useStationForm } from './StationManagement/parts/stationForm'

const route = vi.hoisted(() => ({ name: '', query: {} }))
vi.mock('vue-router', () => ({ useRoute: () => route }))

const [OWNER, SUPERVISOR, CONTRACTOR, MANAGER, DIRECTOR, COLLEAGUE] = [
  '13800000001',
  '13800000002',
  '13800000003',
  '13800000005',
  '13800000006',
  '13800000008',
]

const store = new Store()
await fillSamples(store)
new MemoryServer(store)
installRequestLayer({ returnToLogin: () => Promise.resolve() })
const project = store.table(projects).where({ ProName: '滨江澜庭' })[0]!
const { ProID } = project

interface Phone {
  user: UserRecord
  /** Makes this phone the one that pages use from now on. */
  take(): Promise<unknown>
}

async function phoneOf(UserName: string): Promise<Phone> {
  const database = await memoryDatabase()
  const { Msg, PostContent: user } = await post<UserRecord>('login', {
    PostContent: { UserName, Password: 'site2026', TopOrgID: project.TopOrgID },
  })
  return {
    user,
    async take() {
      memoryPhone.reset()
      memoryPhone.storage.set('UserToken', JSON.stringify(Msg))
      memoryPhone.storage.set('UserInfo', JSON.stringify(user))
      storeCurrentProject(project)
      Object.assign(shell, { database })
      await DBUtils.openDatabase('zelmora', '')
    },
  }
}

/** A page on which a user edits a record. */
interface Editor {
  readonly ready: boolean
  submit(): Promise<unknown>
}

interface Kind<Page extends Editor = never> {
  people: [string, string]
  /** Returns the record from the sample server. */
  record: () => object
  /** Returns the query with which the page is opened. */
  query?: (record: never) => object
  route?: string
  open: () => Page | Promise<Page>
  /** The change that each of the two people makes. */
  enter: [one: (page: Page, text: string) => void, other: (page: Page, text: string) => void]
  /** Changes the record on the server after the first of the two people has saved. */
  between?: () => void
}

const kind = <Page extends Editor>(each: Kind<Page>) => each as unknown as Kind
const photo = (name: string) => ({ source: `_doc/${name}.jpg`, path: `_doc/${name}.jpg` })

const accountOf = (Mobile: string) => store.table(accounts).where({ Mobile })[0]!.ID
const worker = store.table(siteWorkers).where({ ProjectID: ProID })[0]!
const sample = store.table(materialSealings).where({ ProjectID: ProID, Status: SEALED_SAMPLE_STATUS.DRAFT })[0]!
const [batch] = store.table(inspectionBatches).where({ ProID })
const [scored] = store.table(inspectionTemplateClasses).where({ InspectionTemplateID: batch!.InspectionTemplateID })
const [item] = store.table(inspectionItems).where({ InspectionTemplateChildID: scored!.InspectionTemplateChildID })
const { OrgID: CreaterOrgID } = store.table(memberships).where({ AccountID: accountOf(SUPERVISOR) })[0]!
store.change(() => {
  store
    .table(inspectionBatches)
    .update(batch!.InspectionBatchID, { PrincipalID: [OWNER, MANAGER].map(accountOf).join() })
  store.table(materialSealings).update(sample.MaterialSealingID, { CreaterOrgID })
})

const kinds: Record<string, Kind> = {
  'site worker': kind({
    people: [CONTRACTOR, OWNER],
    record: () => store.table(siteWorkers).get(worker.PRID)!,
    query: ({ PRID }: { PRID: string }) => ({ id: PRID }),
    open: () => useWorkerRegistrationForm().form,
    enter: [
      ({ values }, text) => {
        values.person.Mobile = text
      },
      ({ values }, text) => {
        values.reports.push({ onLine: true, target: text } as never)
      },
    ],
  }),
  'health check': kind({
    people: [CONTRACTOR, OWNER],
    record: () => store.table(healthChecks).where({ PRID: worker.PRID })[0]!,
    open() {
      const { PRID, DIID } = store.table(healthChecks).where({ PRID: worker.PRID })[0]!
      const check = useHealthCheckDialog(
        (record: DetectionRecord) => AntiepidemicDetectionInformationUpdate(record),
        () => undefined,
        () => undefined,
        () => createNewestHealthCheckReader(PRID, DIID, 1),
      )
      check.open(toEditableHealthCheck(store.table(healthChecks).get(DIID)!))
      return { ...check, ready: true }
    },
    enter: [
      ({ entered }, text) => {
        entered.value!.Remark = text
      },
      ({ entered }, text) => {
        entered.value!.Temperature = text
      },
    ],
  }),
  'stock count': kind({
    people: [CONTRACTOR, OWNER],
    // Takes the newest count: in some time zones the samples already have one for today.
    record: () =>
      store
        .table(preventionStockCounts)
        .where({ ProjectID: ProID })
        .sort((one, other) => one.CheckDate.localeCompare(other.CheckDate))
        .at(-1)!,
    open: () => {
      const { form, stock } = useMaterialStockForm()
      return Object.create(form, { ready: { get: () => form.ready && Boolean(stock.data) } }) as typeof form
    },
    enter: [
      ({ values }, text) => {
        values.lines[0]!.StockQuantity = Number(text)
      },
      ({ values }, text) => {
        values.lines[1]!.StockQuantity = Number(text)
      },
    ],
  }),
  'material application': kind({
    people: [CONTRACTOR, OWNER],
    record: () => store.table(materialAcceptances).where({ ProjectID: ProID, Status: 1 })[0]!,
    route: 'materialAcceptanceEdit',
    query: ({ MaterialAcceptanceID }: { MaterialAcceptanceID: string }) => ({ id: MaterialAcceptanceID }),
    open: () => useMaterialApplicationForm().form,
    enter: [
      ({ values }, text) => {
        values.lines[0]!.Spec = text
      },
      ({ values }, text) => {
        values.lines[0]!.BrandName = text
      },
    ],
  }),
  'sealed sample': kind({
    people: [SUPERVISOR, COLLEAGUE],
    record: () => store.table(materialSealings).get(sample.MaterialSealingID)!,
    route: 'materialAcceptanceSampleEdit',
    query: ({ MaterialSealingID }: { MaterialSealingID: string }) => ({ id: MaterialSealingID }),
    open: useSealedSampleForm,
    enter: [
      ({ values }, text) => {
        values.sample.Remark = text
      },
      ({ values }, text) => {
        values.pics.push(photo(text))
      },
    ],
    between: () =>
      store.table(materialSealings).update(sample.MaterialSealingID, { Status: SEALED_SAMPLE_STATUS.DRAFT }),
  }),
  'design problem': kind({
    people: [MANAGER, DIRECTOR],
    record: () => store.table(designProblems).where({ ParentProjectID: ProID, Status: 4 })[0]!,
    query: ({ DesignInspectionCheckProblemID: ID }: { DesignInspectionCheckProblemID: string }) => ({ ID }),
    open: () => useDesignProblemForm().form,
    enter: [
      ({ values }, text) => {
        values.ProblemDescription = text
      },
      ({ values }, text) => {
        values.Solution = text
      },
    ],
  }),
  measurement: kind({
    people: [SUPERVISOR, COLLEAGUE],
    record: () =>
      store
        .table(measurements)
        .where({ ProID })
        .find(({ MeasureModel }) => MeasureModel.CheckObj === 2)!,
    query: ({ MeasureID }: { MeasureID: string }) => ({ MeasureID }),
    open: () => useMeasureForm(2).form,
    enter: [
      ({ values }, text) => {
        values.model.Description = text
      },
      ({ values }, text) => {
        values.photos.push(photo(text))
      },
    ],
  }),
  'special inspection': kind({
    people: [OWNER, MANAGER],
    record: () => store.table(inspectionBatches).get(batch!.InspectionBatchID)!,
    query: ({ InspectionBatchID }: { InspectionBatchID: string }) => ({ InspectionBatchID }),
    async open() {
      const scope = getCurrentScope()!
      await downloadInspectionBatches()
      return scope.run(useInspectionBatchForm)!.form
    },
    enter: [
      ({ values }, text) => {
        values.InspectionBatchName = text
      },
      ({ values }, text) => {
        values.Note = text
      },
    ],
  }),
  'result of an item': kind({
    people: [OWNER, MANAGER],
    record: () => store.table(inspectionBatchDetails).where({ InspectionCheckItemID: item!.InspectionCheckItemID })[0]!,
    open() {
      const { InspectionBatchID, InspectionTemplateID } = batch!
      const { InspectionTemplateChildID } = scored!
      const result = useCheckItemResult({
        InspectionBatchID,
        InspectionTemplateID,
        InspectionTemplateChildID,
        ScoringType: 5,
        IsOpenScore: true,
        jurisdiction: true,
        Status: 0,
        obj: item!,
      } as never)
      Object.assign(result.entries, { countNumber: '10', burstNumber: '1' })
      return { ...result, ready: true, submit: result.save }
    },
    enter: [
      ({ entries }, text) => {
        entries.measureImgList.push(photo(text))
      },
      ({ entries }, text) => {
        entries.measureImgList.push(photo(text))
      },
    ],
  }),
  'side station': kind({
    people: [SUPERVISOR, COLLEAGUE],
    record: () =>
      store
        .table(stationRecords)
        .where({ ProjectID: ProID })
        .find(
          ({ people, end }) =>
            end.Status !== 255 && [SUPERVISOR, COLLEAGUE].every((who) => people.includes(accountOf(who))),
        )!,
    query: ({ SupervisorLogID }: { SupervisorLogID: string }) => ({ ID: SupervisorLogID }),
    async open() {
      const scope = getCurrentScope()!
      await SupervisorLogSynchronizeMyList()
      return scope.run(useStationForm)!.form
    },
    enter: [
      ({ values }, text) => {
        values.SupervisorLog.Remark = text
      },
      ({ values }, text) => {
        values.SupervisorLog.ProjectPicTagJson = text
      },
    ],
  }),
}

beforeAll(() => {
  EventUtil.NETWORK.NOW = EventUtil.NETWORK.WIFI
  Expansion.AliOSS.open = false
  shell.files.read = () => Promise.resolve(new Blob(['x']))
  shell.transfers.send = ({ body }) => {
    const Address = (body as FormField[])[0]!.fileName!
    return Promise.resolve({
      status: 200,
      text: JSON.stringify({ State: 1, PostContent: [{ Address, FileType: '.jpg', FileName: Address }] }),
      header: () => null,
    })
  }
  // Both pages share one event bus here: an event that closes one page would reach the other.
  vi.spyOn(EventUtil, 'trigger').mockReturnValue(undefined)
})

it.each(Object.entries(kinds))(
  'when two people edit the same %s, the changes of both are kept',
  async (_, { people, record, query, route: name = '', open, enter, between }) => {
    const ask = vi.spyOn(NativeUI, 'showDialog').mockResolvedValue(1)
    ask.mockClear()
    const [one, other] = (await Promise.all(people.map(phoneOf))) as [Phone, Phone]
    const scope = effectScope()
    onTestFinished(() => scope.stop())
    Object.assign(route, { name, query: query?.(record() as never) ?? {} })

    async function openOn(phone: Phone) {
      await phone.take()
      const page = (await scope.run(open)!) as Editor
      await vi.waitFor(() => expect(page.ready).toBe(true))
      return page as never
    }
    async function save(phone: Phone, page: Editor) {
      await phone.take()
      await page.submit()
    }

    const mine = await openOn(one)
    const theirs = await openOn(other)
    enter[0](mine, '13700007001')
    enter[1](theirs, '13700007002')
    await save(other, theirs)
    if (between) store.change(between)
    await save(one, mine)
    expect(JSON.stringify(record())).toMatch(/7001.*7002|7002.*7001/s)
    expect(ask.mock.calls.filter(([, question]) => String(question).includes('以谁的为准'))).toEqual([])
  },
)

type ListPage = Editor & { values: Record<string, object[]> }

/** Opens a record to change it, on a phone that loses the response to the first change. `sent` lists all changes. */
async function openWithLostResponse(name: string) {
  const { people, record, query, route: path = '', open, between } = kinds[name]!
  if (between) store.change(between)
  const scope = effectScope()
  const request = http.defaults.adapter as AxiosAdapter
  onTestFinished(() => {
    scope.stop()
    http.defaults.adapter = request
  })
  const sent: unknown[] = []
  http.defaults.adapter = async (config) => {
    const response = await request(config)
    if (!config.url!.includes('/Update')) return response
    const { saveLocalTime, PostContent } = JSON.parse(config.data as string) as Record<string, unknown>
    expect(JSON.parse(response.data as string)).toMatchObject({ State: 1 })
    if (sent.push({ saveLocalTime, PostContent }) === 1) throw new AxiosError('cut', AxiosError.ERR_NETWORK)
    return response
  }
  Object.assign(route, { name: path, query: query?.(record() as never) ?? {} })
  await (await phoneOf(people[0])).take()
  const page = (await scope.run(open)!) as ListPage
  await vi.waitFor(() => expect(page.ready).toBe(true))
  return { page, sent }
}

const cement = { MaterialName: '水泥', BrandName: '昆峦', EntryNumber: 5 }

it.each<[name: string, list: string, added: object, removed?: number]>([
  ['site worker', 'reports', photo('new'), 1],
  ['material application', 'lines', cement],
  ['sealed sample', 'pics', photo('new'), 1],
  ['design problem', 'photos', photo('new'), 1],
])('a changed %s is sent again exactly as it was if the response got lost', async (name, list, added, removed = 0) => {
  const { page, sent } = await openWithLostResponse(name)
  page.values[list]!.splice(0, removed, added)
  await page.submit()
  await page.submit()
  expect(sent).toEqual([sent[0], sent[0]])
})

it('a material line that arrived without a response and was then removed by the user is deleted on the server', async () => {
  const { page } = await openWithLostResponse('material application')
  page.values.lines!.push({ ...cement, MaterialName: '石灰' })
  await page.submit()
  page.values.lines!.pop()
  await page.submit()
  expect(JSON.stringify(kinds['material application']!.record())).not.toContain('石灰')
})
