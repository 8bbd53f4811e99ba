import { action, throwRefusal } from '../../action'
import { tableListAction } from '../../company/lists'
import { changeCompletions, synergyCommands } from '../../work/changeOrders'

export const List = tableListAction(synergyCommands)
export const GetSynergyCommandList = List

export const Get = action<string>(
  ({ content, store }) => store.table(synergyCommands).get(content) ?? throwRefusal('指令单不存在'),
)

/** The change order of a completion, by the completion's id; null if there is none. */
export const GetModelByID = action<string>(
  ({ content, store }) =>
    store.table(synergyCommands).get(store.table(changeCompletions).get(content)?.SynergyCommandID ?? '') ?? null,
)
