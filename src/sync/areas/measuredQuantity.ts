/*
 * Contributes the steps for measurements: sending them, downloading them, and three optional
 * downloads for measuring on plans. Each optional step is paired with the key of its action's
 * address and joins the list only if that address is set.
 */
import { type EndpointKey, REQUEST_URL } from '@/config/requestUrl'
import { MeasureService } from '@/services/measuredQuantity'
import {
  downloadMeasureChildItems,
  downloadPlannedPoints,
  MeasurePointsDetailGetList,
} from '@/services/measuredQuantity/copies'
import type { SyncArea, SyncStep } from '../area'
import { contentForProjects } from '../download'

/**
 * Steps that run only where the installation has set the address of their action: not all installations measure on
 * plans.
 */
const onPlans: [EndpointKey, SyncStep][] = [
  [
    'MeasureChildItemGetList',
    {
      section: 'business',
      order: 11.5,
      name: '同步实测实量子项',
      quick: true,
      isUncounted: true,
      // The order 11.5 puts this step between the measure items at 11 and the inspection items at
      // 12.
      run: ({ report }) => downloadMeasureChildItems(report),
    },
  ],
  [
    'MeasurePointGetList',
    {
      section: 'basicsData',
      order: 28.5,
      name: '同步实测实量测点',
      needsProjects: true,
      quick: true,
      isUncounted: true,
      // Runs directly after the plans, which have order 28.
      run: ({ projects, report }) => downloadPlannedPoints(contentForProjects(projects), report),
    },
  ],
  [
    'MeasurePointsDetailGetList',
    {
      section: 'measuredRealQuantity',
      order: 38.5,
      name: '同步实测点详情',
      needsProjects: true,
      isUncounted: true,
      // The action expects the same project ids under another name.
      run: ({ projects, report }) =>
        MeasurePointsDetailGetList({ ProjectIDList: contentForProjects(projects).ProjectGuidList }, report),
    },
  ],
]

/**
 * The addresses are looked up once, when this module is loaded; setting one afterwards doesn't add
 * its step.
 */
export default {
  steps: [
    {
      section: 'updata',
      order: 5,
      name: '上传实测实量',
      queue: MeasureService.queue,
      run: ({ report }) => MeasureService.AllSynchronizeSaveMeasure(report),
    },
    {
      section: 'measuredRealQuantity',
      order: 38,
      name: '同步实测实量',
      needsProjects: true,
      run: ({ projects, report }) => MeasureService.SynchronizeMeasureList(contentForProjects(projects), report),
    },
    ...onPlans.filter(([key]) => REQUEST_URL[key as keyof typeof REQUEST_URL]).map(([, step]) => step),
  ],
} satisfies SyncArea
