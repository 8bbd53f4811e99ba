import { watch } from 'vue'
import { shell } from '@shell'
import { findPlanOnPhone } from '@/components/planMarks/plans'
import { choosePeopleForFields, choosePersonForFields, chooseResponsibleUnit } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import type { FoundProblemValues } from './foundProblem'
import { projectPeopleCondition } from './problemChoices'

const PEOPLE = '_change_data_call'

/** The choosers for a problem found during site supervision or a measurement. `path` is the route of its form. */
export function useFoundProblemChoosers(values: FoundProblemValues, path: string) {
  async function chooseRectifier() {
    const { ContractorsID } = values
    if (!ContractorsID) return shell.toast('请先选择责任单位')
    return choosePersonForFields(values, 'Rectification', {
      title: '选择整改人',
      event: PEOPLE,
      checkerValue: values.RectificationID,
      searchStr: [null, { ContractorsID }],
    })
  }

  // Finds out whether the plan can be shown: `requiredMarkCheck` requires marks only then.
  watch(() => values.ProjectPicUrl, findPlanOnPhone, { immediate: true })

  return {
    chooseRectifier,
    chooseUnit: () => chooseResponsibleUnit(values, { ProID: values.ProID }, '_c_p_c_e', chooseRectifier),
    chooseRetester: () =>
      choosePersonForFields(values, 'Retest', {
        title: '选择复验人',
        event: PEOPLE,
        checkerValue: values.RetestID,
        ...projectPeopleCondition(values),
      }),
    chooseCopied: () =>
      choosePeopleForFields(values, 'Cc', { title: '选择抄送人', event: PEOPLE, ...projectPeopleCondition(values) }),
    showMarks() {
      if (values.IsMark.length) NativeUtil.session('markList', JSON.stringify(values.IsMark))
      NativeUtil.openPage('markerPage', { planUrl: values.ProjectPicUrl, path, onlyLook: true })
    },
  }
}
