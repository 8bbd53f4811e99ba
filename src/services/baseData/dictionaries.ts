import type { EndpointKey } from '@/config/requestUrl'
import type { Report } from '@/sync/area'
import { askForList } from '@/sync/ask'
import { downloadListChanges } from '@/sync/download'
import { allRows, replaceTable, storeChanges } from '@/sync/store'
import type { Parameter } from './records'

const dictionary = (
  action: EndpointKey, list: string, table: string, key: string, content?: (since: string | null) => unknown,
) => (report?: Report) => downloadListChanges({ action, list, content, store: storeChanges(table, key) }, report)

const asUpdateTime = (UpdateTime: string | null) => ({ UpdateTime })

export const GetCheckItemList = dictionary('GetCheckItemList', 'check_item', 't_check_item', 'CheckItemID')
export const GetProblemList = dictionary('GetProblemList', 'problem_list', 't_problem', 'ProblemID')
export const GetProcessAcceptanceItemList =
  dictionary('GetProcessAcceptanceItemList', 'acceptance_item', 't_process_acceptance', 'ProcessAcceptanceItemID')
export const GetAcceptancePointList =
  dictionary('GetAcceptancePointList', 'acceptance_point', 't_acceptance_point', 'AcceptancePointID')
export const GetProfessionList = dictionary('GetProfessionList', 'profession_list', 't_profession', 'ProfessionID')
export const GetListMeasureItem =
  dictionary('GetListMeasureItem', 'MeasureItem', 't_measureItem', 'MeasureItemID', asUpdateTime)
export const GetInspectionCheckItem = dictionary(
  'GetInspectionCheckItem', 'inspection_check_item', 't_inspection_item', 'InspectionCheckItemID', asUpdateTime)

/** The classes of all inspection templates: a short list, whose deleted rows the server doesn't name. */
export async function GetInspectionTemplateChildList(report?: Report) {
  const classes = await allRows<object>(await askForList('GetInspectionTemplateChildList', {}, report))
  await replaceTable('t_inspection_class', 'InspectionTemplateChildID', classes)
}

/** Without a filter the answer is the whole table. */
const parameters = (action: EndpointKey, table: string) =>
  async (filter: Partial<Parameter> = {}, report?: Report): Promise<Parameter[]> => {
    const rows = await allRows<Parameter>(await askForList(action, filter, report))
    if (Object.keys(filter).length) await storeChanges(table, 'ParameterID')([...rows])
    else await replaceTable(table, 'ParameterID', rows)
    return rows
  }

export const GetParameterList = parameters('GetParameterList', 't_parameter')
export const DesignInspectionParameterSettingsList =
  parameters('DesignInspectionParameterSettingsList', 't_design_inspection_parameter')
