import { shell } from '@shell'
import { logFailure } from '@/app/failureLog'
import { warnIfOffline } from '@/app/online'
import type { RecordAction } from '@/components/detail'
import { newSaveLocalTime } from '@/components/form'
import { NativeUtil } from '@/native'
import { askToConfirm } from '@/native/confirming'
import { runWithWaitingLayer } from '@/native/waiting'
import {
  hasPersonIdAndName,
  type MaterialStepName,
  ReSupplyMaterialAcceptance,
  lastSeenMaterialBatchEventId,
} from '@/services/materialAcceptance'
import {
  MATERIAL_ACCEPTANCE_EDIT_KEY,
  type MaterialBatch,
  MATERIAL_DETAIL_ROUTE,
  type ShownMaterialBatch,
} from './materialRecord'
import { type MaterialStepForm, materialStepForms } from './steps'

const answer = { call: MATERIAL_ACCEPTANCE_EDIT_KEY, parent: MATERIAL_DETAIL_ROUTE }

function openStep({ type, submitType }: MaterialStepForm, { model, tracks }: ShownMaterialBatch) {
  const { MaterialAcceptanceID: id, SupervisorID, SupervisorName, IsInspection, InspectionStatus } = model
  const facts =
    type === 'AcceptancePass'
      ? { noSupervisor: !hasPersonIdAndName(SupervisorID, SupervisorName) || null }
      : { IsInspection: IsInspection || null, hideSwitch: Boolean(InspectionStatus) || null }
  NativeUtil.openPage('materialAcceptanceChildCommit', {
    ...answer,
    id,
    type,
    submitType,
    ...facts,
    seen: lastSeenMaterialBatchEventId(tracks),
  })
}

/** The actions that the user can take on a batch, such as accepting it or supplying it again. */
export function useMaterialActions({ detail, steps, show }: MaterialBatch) {
  /** Stays the same when supplying a batch again is retried, so that the server creates only one new batch. */
  let attempt = { id: '', saveLocalTime: '' }

  async function supplyAgain() {
    const { MaterialAcceptanceID: id } = detail.data!.model
    const question = '确定后会按照本批次信息自动生成一条新的材料进场批次，是否确认继续？'
    if (!(await askToConfirm('提示', question))) return
    if (warnIfOffline()) return
    if (attempt.id !== id) attempt = { id, saveLocalTime: newSaveLocalTime() }
    detail.data!.isOutdated = true
    try {
      show(await runWithWaitingLayer(() => ReSupplyMaterialAcceptance(id, { saveLocalTime: attempt.saveLocalTime })))
      attempt.id = ''
    } catch (error) {
      shell.toast('重新供货失败')
      logFailure(error)
    }
  }

  const actionOf = (step: MaterialStepName): RecordAction[] => {
    if (step === 'supplyAgain') return [{ text: '重新供货', inMenu: true, run: supplyAgain }]
    const form = materialStepForms[step]
    return form ? [{ text: form.text, inMenu: form.inMenu, run: () => openStep(form, detail.data!) }] : []
  }

  return {
    actions: () => steps.value.flatMap(actionOf),
    edit: () =>
      NativeUtil.openPage('materialAcceptanceEdit', { ...answer, id: detail.data!.model.MaterialAcceptanceID }),
  }
}
