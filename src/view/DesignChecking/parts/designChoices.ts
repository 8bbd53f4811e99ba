import { shell } from '@shell'
import { choose } from '@/components/choose'
import { dayFromToday } from '@/components/problemForm'
import { choosePeopleForFields, choosePersonForFields } from '@/components/recordForm'
import { NativeUI } from '@/native/ui'
import {
  type DesignCheckItem,
  type DesignLevel,
  type DesignPosition,
  MUST_RECTIFY_TYPE,
  rectificationTypes,
} from '@/services/designInspection'
import type { DesignProblemValues } from './designValues'

const YES_OR_NO = [
  { id: 1, value: '是' },
  { id: 0, value: '否' },
]

/**
 * Functions with which the user chooses the values of the form. With `online` the check items and people come from the
 * server, not from the phone.
 */
export function useDesignProblemChoosers(values: DesignProblemValues, levels: () => DesignLevel[], online: boolean) {
  let explanation = ''
  const query = () => ({
    id: values.DesignInspectionTemplateID,
    DesignInspectionBatchID: values.DesignInspectionBatchID,
    online,
  })
  const people = (title: string, event: string) => ({
    title,
    event,
    online,
    checkerValue: '',
    searchStr: [null, null, { DesignInspectionBatchID: values.DesignInspectionBatchID ?? '' }] as const,
  })

  return {
    async choosePosition() {
      const position = await choose<DesignPosition>('selectPositionCheckList', query(), 'ds_position')
      if (position) Object.assign(values, { Position: position.PositionName, PositionID: position.PositionID })
    },
    async chooseItem() {
      const path = await choose<DesignCheckItem[]>('selectInspectionCheckList', query(), 'ds_inspection_check')
      if (!path?.length) return
      values.DesignInspectionCheckItemID = path.map((item) => item.DesignInspectionCheckItemID).join()
      values.DesignInspectionCheckItemName = path.map((item) => item.CheckItemName).join()
      explanation = path.at(-1)!.Description
    },
    async explain() {
      if (explanation) await NativeUI.showDialog('检查说明', explanation)
      else shell.toast('暂无检查说明!')
    },
    async chooseType() {
      const type = await NativeUI.showList(rectificationTypes)
      // Choosing the same kind again keeps the deadline: the user may have changed it.
      if (type && type.id !== values.RectificationType)
        Object.assign(values, {
          RectificationType: type.id,
          RectificationDate: type.id === MUST_RECTIFY_TYPE ? dayFromToday(7) : null,
        })
    },
    async chooseChange() {
      const change = await NativeUI.showList(YES_OR_NO)
      if (change && change.id !== values.IsDesignChange)
        Object.assign(values, { IsDesignChange: change.id, DrawingTime: change.id ? dayFromToday(3) : null })
    },
    async chooseLevel() {
      const level = await NativeUI.showList(levels())
      if (level) Object.assign(values, { ProblemLevelID: level.key, ProblemLevelName: level.value })
    },
    choosePrincipal: () => choosePersonForFields(values, 'Principal', people('选择主责人', 'p_p_n')),
    chooseRetester: () => choosePersonForFields(values, 'Retest', people('选择复验人', 'r_n')),
    chooseCopied: () => choosePeopleForFields(values, 'Cc', people('选择其他责任人', 'c_c_s')),
  }
}
