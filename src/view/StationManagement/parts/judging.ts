import { reactive, shallowRef } from 'vue'
import { shell } from '@shell'
import { signedInUser } from '@/app/permissions'
import { isLossConfirmed } from '@/native/confirming'
import { type Finding, judge, type JudgedItem, takeBack, verdictOf } from '@/services/stationManagement/constructions'

type Type = Pick<Finding, 'SupervisorTypeID' | 'SupervisorTypeName'>

/** The user's verdicts: a dialog asks what he has found, and a verdict is changed by taking it back first. */
export function useJudging(type: Type) {
  const user = signedInUser() ?? { ID: '', UserName: '' }
  const judged = shallowRef<JudgedItem | null>(null)
  const finding = reactive<Finding>({ ...type, IsComplete: 1, ConstructionDescription: '', ImgList: [] })

  function ask(item: JudgedItem, IsComplete: 0 | 1) {
    Object.assign(finding, { IsComplete, ConstructionDescription: '', ImgList: [] })
    judged.value = item
  }

  async function cancel(item: JudgedItem) {
    const question = '取消检查将删除该检查项下的检查记录信息，是否继续？'
    if (!(await isLossConfirmed('取消检查', question))) return
    takeBack(item, user.ID)
    shell.toast('已清除该检查记录')
  }

  return {
    /** The item about which the dialog asks. */
    judged,
    finding,
    verdict: (item: JudgedItem) => verdictOf(item, user.ID),
    tap: (item: JudgedItem, IsComplete: 0 | 1) =>
      verdictOf(item, user.ID) === null ? ask(item, IsComplete) : void cancel(item),
    dismiss: () => {
      judged.value = null
    },
    confirm() {
      if (judged.value!.IsUploadImg && !finding.ImgList.length) return shell.toast('该检查项必须上传照片')
      judge(judged.value!, finding, user)
      judged.value = null
    },
  }
}

export type Judging = ReturnType<typeof useJudging>
