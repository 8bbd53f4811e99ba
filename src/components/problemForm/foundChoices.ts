import { watch } from 'vue'
import { shell } from '@shell'
import { choose } from '@/components/choose'
import { delaySubmitUntil } from '@/components/form/arriving'
import { findPlanOnPhone } from '@/components/planMarks/plans'
import { choosePeopleForFields, choosePersonForFields } from '@/components/recordForm'
import { NativeUtil } from '@/native'
import { askWithoutWaitingLayer } from '@/native/waiting'
import type { Contractor } from '@/services/checkProblems'
import { pause } from '@/utils/pause'
import type { FoundProblemValues } from './foundProblem'
import { projectPeopleCondition } from './problemChoices'

const PEOPLE = '_change_data_call'
/** In ms: how long the page with the units needs to close before the one with the people can open. */
const UNITS_GONE = 500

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
    /** Lets the user choose the responsible unit, then a rectifier from it. The earlier rectifier stays until then. */
    async chooseUnit() {
      const unit = await choose<Contractor>('companyPage', { ProID: values.ProID }, '_c_p_c_e')
      NativeUtil.session('checkProblemSelectData', null)
      if (!unit) return
      Object.assign(values, { ContractorsID: unit.ContractorsID, ContractorsName: unit.ContractorsName })
      // If the user has already tapped "提交", its waiting layer would cover the chooser.
      await delaySubmitUntil(pause(UNITS_GONE).then(() => askWithoutWaitingLayer(chooseRectifier)))
    },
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
