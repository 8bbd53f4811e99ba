import { reactive, shallowRef } from 'vue'
import { shell } from '@shell'
import { signedInUser } from '@/app/permissions'
import { askToConfirmLoss } from '@/native/confirming'
import {
  type VerdictInput,
  addCheckItemVerdict,
  type CheckItemWithVerdicts,
  removeCheckItemVerdict,
  verdictOfUser,
} from '@/services/stationManagement/constructions'

type Type = Pick<VerdictInput, 'SupervisorTypeID' | 'SupervisorTypeName'>

/** Lets the user judge check items in a dialog. To change a verdict, he has to remove it first. */
export function useCheckItemVerdicts(type: Type) {
  const user = signedInUser() ?? { ID: '', UserName: '' }
  const judged = shallowRef<CheckItemWithVerdicts | null>(null)
  const finding = reactive<VerdictInput>({ ...type, IsComplete: 1, ConstructionDescription: '', ImgList: [] })

  function ask(item: CheckItemWithVerdicts, IsComplete: 0 | 1) {
    Object.assign(finding, { IsComplete, ConstructionDescription: '', ImgList: [] })
    judged.value = item
  }

  async function cancel(item: CheckItemWithVerdicts) {
    const question = '取消检查将删除该检查项下的检查记录信息，是否继续？'
    if (!(await askToConfirmLoss('取消检查', question))) return
    removeCheckItemVerdict(item, user.ID)
    shell.toast('已清除该检查记录')
  }

  return {
    /** The item that the user is judging in the dialog; null while the dialog is closed. */
    judged,
    finding,
    verdict: (item: CheckItemWithVerdicts) => verdictOfUser(item, user.ID),
    tap: (item: CheckItemWithVerdicts, IsComplete: 0 | 1) =>
      verdictOfUser(item, user.ID) === null ? ask(item, IsComplete) : void cancel(item),
    dismiss: () => {
      judged.value = null
    },
    confirm() {
      if (judged.value!.IsUploadImg && !finding.ImgList.length) return shell.toast('该检查项必须上传照片')
      addCheckItemVerdict(judged.value!, finding, user)
      judged.value = null
    },
  }
}

export type CheckItemVerdicts = ReturnType<typeof useCheckItemVerdicts>
