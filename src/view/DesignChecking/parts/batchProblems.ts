import { computed, ref, watch } from 'vue'
import { EventUtil } from '@/app/events'
import { checkAuthCode, signedInUser } from '@/app/permissions'
import { useList, useSelection } from '@/components/list'
import {
  DESIGN_INSPECTION_RIGHT,
  DESIGN_PROBLEM_STATUS,
  DesignInspectionCheckProblemList,
  type DesignProblemModel,
} from '@/services/designInspection'

const { UNASSIGNED, OPEN, RECTIFIED, CLOSED, VOID } = DESIGN_PROBLEM_STATUS

export const designStatusTabs = [
  { title: '全部', Status: null },
  { title: '待指派', Status: UNASSIGNED },
  { title: '待整改', Status: OPEN },
  { title: '待销项', Status: RECTIFIED },
  { title: '已销项', Status: CLOSED },
]

/**
 * The problems of a batch, with tabs by status. The user can select problems to release them, or to transfer his own.
 */
export function useDesignBatchProblems(
  DesignInspectionBatchID: string,
  first: number,
  user = signedInUser()?.ID ?? '',
) {
  const tab = ref(first)
  const Status = computed(() => designStatusTabs[tab.value]!.Status)
  const problems = useList({
    id: 'DesignInspectionCheckProblemID',
    query: () => ({ Status: Status.value }),
    failure: '获取数据失败',
    reloadOn: [EventUtil.ENUMS.REFRESH_LIST],
    load: async (chosen) =>
      (await DesignInspectionCheckProblemList({
        DesignInspectionBatchID,
        OrderBy: 'CreateTime desc',
        FilterStatus: VOID,
        IsDeleted: 0,
        ...chosen,
      })) ?? [],
  })
  const canRelease = computed(() => problems.reloadCount >= 0 && checkAuthCode(DESIGN_INSPECTION_RIGHT.RELEASE))
  const isOwn = (problem: Readonly<DesignProblemModel>) => problem.Status === OPEN && problem.PrincipalID === user
  const canTransfer = computed(() => problems.rows.some(isOwn))
  const allows = (problem: Readonly<DesignProblemModel>) => Status.value === UNASSIGNED || isOwn(problem)
  const selection = useSelection(problems, { allows, keepsTicks: true, independentAll: true })
  watch(tab, selection.clear)

  /** Text of the button for the selected problems; empty if the user can do nothing with them. */
  const action = computed(() => {
    if (Status.value === UNASSIGNED && canRelease.value) return '审核发布'
    return Status.value === OPEN && canTransfer.value ? '转派责任单位' : ''
  })
  return { tab, problems, selection, action, canRelease }
}
