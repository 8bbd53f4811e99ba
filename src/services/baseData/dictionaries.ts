/*
 * Builds the downloads that fill the phone's tables of check items, problems, acceptance items,
 * professions, measure items, inspection items and settings. Three factories return functions, and
 * nothing is requested until a caller runs one. `dictionary` hands a list to a writer of changed
 * rows, `wholeTable` gathers the full answer before it replaces a table, and `parameters` writes
 * slice by slice. `quickDownloads` builds three of the same actions with another factory, so both
 * ways of filling such a table must agree on its key column.
 */
import type { RequestFields } from '@/app/request'
import type { EndpointKey } from '@/config/requestUrl'
import { DBUtils } from '@/db'
import { selectRowsToStore } from '@/db/upsert'
import type { ReportProgress } from '@/sync/area'
import { requestListWithPercent } from '@/sync/ask'
import { downloadListChanges } from '@/sync/download'
import { replaceTableRows, createChangedRowsWriter } from '@/sync/store'
import type { Parameter } from './records'

/** A download. All downloads take a first argument, so that callers can run them in the same way; some ignore it. */
export type DownloadOperation<Argument = unknown, Row = object> = (
  argument?: Argument,
  progress?: ReportProgress,
) => Promise<Row[]>

/**
 * The first argument is ignored, so callers can't narrow the request. Only `content` shapes it,
 * from a time that may be null.
 */
const dictionary =
  (
    action: EndpointKey,
    list: string,
    table: string,
    key: string,
    content?: (since: string | null) => unknown,
  ): DownloadOperation =>
  (_argument, progress) =>
    downloadListChanges<object, object>({ action, list, content, store: createChangedRowsWriter(table, key) }, progress)

/**
 * The parameter's name becomes the field's name. A null time stays in the object as `{ UpdateTime:
 * null }`.
 */
const asUpdateTime = (UpdateTime: string | null) => ({ UpdateTime })

export const GetCheckItemList = dictionary('GetCheckItemList', 'check_item', 't_check_item', 'CheckItemID')
export const GetProblemList = dictionary('GetProblemList', 'problem_list', 't_problem', 'ProblemID')
export const GetProcessAcceptanceItemList = dictionary(
  'GetProcessAcceptanceItemList',
  'acceptance_item',
  't_process_acceptance',
  'ProcessAcceptanceItemID',
)
export const GetAcceptancePointList = dictionary(
  'GetAcceptancePointList',
  'acceptance_point',
  't_acceptance_point',
  'AcceptancePointID',
)
export const GetProfessionList = dictionary('GetProfessionList', 'profession_list', 't_profession', 'ProfessionID')
export const GetListMeasureItem = dictionary(
  'GetListMeasureItem',
  'MeasureItem',
  't_measureItem',
  'MeasureItemID',
  asUpdateTime,
)

/** Creates a download that replaces the whole table on the phone. */
const wholeTable =
  (action: EndpointKey, table: string, key: string): DownloadOperation<RequestFields> =>
  async (fields = {}, progress) => {
    // Slices pass through unchanged, just to gather the complete list: replacing the table with a
    // single slice would lose the rows of the others.
    const rows = await (
      await requestListWithPercent<object>(action, fields, progress)
    ).eachSlice((slice) => Promise.resolve(slice))
    // Runs after the whole answer has arrived, so a failed request leaves the old rows in place.
    // The selection affects only the table: callers get `rows` as received.
    await replaceTableRows(table, selectRowsToStore(rows, key, { dropDeleted: true }).prepared)
    return rows
  }

export const GetInspectionCheckItem = wholeTable('GetInspectionCheckItem', 't_inspection_item', 'InspectionCheckItemID')
export const GetInspectionTemplateChildList = wholeTable(
  'GetInspectionTemplateChildList',
  't_inspection_class',
  'InspectionTemplateChildID',
)

/** Creates a download of settings. Settings that don't match the filter `PostContent` stay on the phone. */
const parameters =
  (action: EndpointKey, table: string): DownloadOperation<Partial<Parameter>, Parameter> =>
  async (PostContent = {}, progress) =>
    (await requestListWithPercent<Parameter>(action, { PostContent }, progress)).eachSlice(async (rows) => {
      // Waits for the write before handing the slice back, so a failed write rejects instead of
      // returning settings that weren't stored.
      await DBUtils.tableHandle(rows, table, 'ParameterID')
      return rows
    })

/**
 * The filter is nested: `{ Code: 'A' }` is sent as `{ PostContent: { Code: 'A' } }`, whereas
 * `wholeTable` sends its argument unwrapped.
 */
export const GetParameterList = parameters('GetParameterList', 't_parameter')
export const DesignInspectionParameterSettingsList = parameters(
  'DesignInspectionParameterSettingsList',
  't_design_inspection_parameter',
)

/** Downloads for the quick synchronisation. They replace the downloads with the same names. */
export const quickDownloads = {
  GetInspectionCheckItem: dictionary(
    'GetInspectionCheckItem',
    'inspection_check_item',
    't_inspection_item',
    'InspectionCheckItemID',
    asUpdateTime,
  ),
  GetParameterList: wholeTable('GetParameterList', 't_parameter', 'ParameterID'),
  DesignInspectionParameterSettingsList: wholeTable(
    'DesignInspectionParameterSettingsList',
    't_design_inspection_parameter',
    'ParameterID',
  ),
}
