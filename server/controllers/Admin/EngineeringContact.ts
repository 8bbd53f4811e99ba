import { action, createPagedResult } from '../../action'
import { isInIdList } from '../../company/lists'
import { countChangeOrders, listChangeNoticesToComplete, listChangeOrders } from '../../work/changeOrderLists'
import { changeNotices, readChangeNoticeModel, saveChangeNotice } from '../../work/changeOrders'

export const GetEngineeringContactModel = action<string>(({ content, store }) => readChangeNoticeModel(store, content))
export const Create = action(saveChangeNotice)
export const UpdateInfo = action(saveChangeNotice)
export const GetPageAuthority = action(listChangeOrders('notices'))
export const GetAuthorityCount = action(countChangeOrders('notices'))
export const GetEngineeringContactList = action<{ ProID: string }>((call) => listChangeNoticesToComplete(call, 1))
export const GetDesignChangeList = action<{ ProID: string }>((call) => listChangeNoticesToComplete(call, 2))

export const GetOutputPaymentEngineeringContactPage = action<{ IncContractID: string; ChangeName: string | null }>(
  ({ content, page, store }) => {
    const { IncContractID, ChangeName } = content
    return createPagedResult(
      store
        .table(changeNotices)
        .all()
        .filter(
          (notice) =>
            isInIdList(notice.IncContractID, IncContractID) && (notice.ChangeName ?? '').includes(ChangeName ?? ''),
        ),
      page,
    )
  },
)
