/*
 * Gives the synchronisation one quick step, which downloads the inspection batches and passes
 * `report` on for the progress.
 */
import { downloadInspectionBatches } from '@/services/specialInspection'
import type { SyncArea } from '../area'

export default {
  steps: [
    {
      section: 'batch',
      order: 33,
      name: '同步巡检批次',
      quick: true,
      quickUnits: 1,
      run: ({ report }) => downloadInspectionBatches(report),
    },
  ],
} satisfies SyncArea
