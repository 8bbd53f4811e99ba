import { action, paged } from '../../action'
import { isInIdList } from '../../company/lists'
import { countOrders, listForCompletion, listOrders } from '../../work/changeOrderLists'
import { changeNotices, noticeModel, saveNotice } from '../../work/changeOrders'

export const GetEngineeringContactModel = action<string>(({ content, store }) => noticeModel(store, content))
export const Create = action(saveNotice)
export const UpdateInfo = action(saveNotice)
export const GetPageAuthority = action(listOrders('notices'))
export const GetAuthorityCount = action(countOrders('notices'))
export const GetEngineeringContactList = action<{ ProID: string }>((call) => listForCompletion(call, 1))
export const GetDesignChangeList = action<{ ProID: string }>((call) => listForCompletion(call, 2))

export const GetOutputPaymentEngineeringContactPage = action<{ IncContractID: string; ChangeName: string | null }>(
  ({ content, page, store }) => {
    const { IncContractID, ChangeName } = content
    return paged(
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
