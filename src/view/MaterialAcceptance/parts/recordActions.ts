import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { tellOffline } from '@/app/online'
import type { Action } from '@/components/detail'
import { newSaveTime } from '@/components/form'
import { NativeUtil } from '@/native'
import { isConfirmed } from '@/native/confirming'
import { whileWaiting } from '@/native/waiting'
import { isNamed, type MaterialStepName, ReSupplyMaterialAcceptance, seenTracks } from '@/services/materialAcceptance'
import { MATERIAL_ACCEPTANCE_EDIT_KEY, type MaterialRecord, OWN_ROUTE, type ShownMaterial } from './materialRecord'
import { type StepForm, stepForms } from './steps'

const answer = { call: MATERIAL_ACCEPTANCE_EDIT_KEY, parent: OWN_ROUTE }

function openStep({ type, submitType }: StepForm, { model, tracks }: ShownMaterial) {
  const { MaterialAcceptanceID: id, SupervisorID, SupervisorName, IsInspection, InspectionStatus } = model
  const facts =
    type === 'AcceptancePass'
      ? { noSupervisor: !isNamed(SupervisorID, SupervisorName) || null }
      : { IsInspection: IsInspection || null, hideSwitch: Boolean(InspectionStatus) || null }
  NativeUtil.openPage('materialAcceptanceChildCommit', {
    ...answer,
    id,
    type,
    submitType,
    ...facts,
    seen: seenTracks(tracks),
  })
}

/** What stands at the foot of a record's page: the verdict of whoever accepts, and the menu. */
export function useRecordActions({ detail, steps, show }: MaterialRecord) {
  /** Of one attempt, however often it has to be made. */
  let attempt = { id: '', saveLocalTime: '' }

  async function supplyAgain() {
    const { MaterialAcceptanceID: id } = detail.data!.model
    const question = '确定后会按照本批次信息自动生成一条新的材料进场批次，是否确认继续？'
    if (!(await isConfirmed('提示', question))) return
    if (tellOffline()) return
    if (attempt.id !== id) attempt = { id, saveLocalTime: newSaveTime() }
    detail.data!.isOutdated = true
    try {
      show(await whileWaiting(() => ReSupplyMaterialAcceptance(id, { saveLocalTime: attempt.saveLocalTime })))
      attempt.id = ''
    } catch (error) {
      shell.toast('重新供货失败')
      logFailure(error)
    }
  }

  const actionOf = (step: MaterialStepName): Action[] => {
    if (step === 'supplyAgain') return [{ text: '重新供货', inMenu: true, run: supplyAgain }]
    const form = stepForms[step]
    return form ? [{ text: form.text, inMenu: form.inMenu, run: () => openStep(form, detail.data!) }] : []
  }

  return {
    actions: () => steps.value.flatMap(actionOf),
    edit: () =>
      NativeUtil.openPage('materialAcceptanceEdit', { ...answer, id: detail.data!.model.MaterialAcceptanceID }),
  }
}
