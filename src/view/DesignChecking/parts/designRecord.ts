import { computed, reactive } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { thumbnailAddressOf, ApplicationEx } from '@/app/objectStorage'
import { checkAuthCode, signedInUser } from '@/app/permissions'
import { isDefiniteRefusal } from '@/app/request'
import { returnResultTo } from '@/components/chooser'
import { choosePerson } from '@/components/choosePeople'
import { type RecordAction, blockActionsAfterFailedReload, useRecordDetail } from '@/components/detail'
import { useRecordSending } from '@/components/form/sending'
import { ENUMS } from '@/config/enums'
import { NativeUtil } from '@/native'
import {
  assertDesignStepNotLate,
  type DesignAction,
  allowedDesignActions,
  eventOfDesignStep,
  type DesignTrackingAnswer,
  GetDsCheckProblemInfos,
  TRANSFER_LIST_ACTION,
  ReAssignPrincipaler,
} from '@/services/designInspection'
import { ChangedByOthersError, lastSeenEventId } from '@/sync/seen'
import { timeText } from '@/utils'

const { REFRESH_LIST } = EventUtil.ENUMS
const OWN = 'dsProblemDetail'

const kindOf = ({ ProblemTrackingType }: DesignTrackingAnswer['ProblemTracking']) => {
  const { text, color } = ENUMS.DsTrackingStatus[ProblemTrackingType] ?? { text: '未知' }
  return { text: `#${text}`, color }
}

const entryOf = ({ ProblemTracking: step, ProblemImagesList }: DesignTrackingAnswer) => ({
  id: step.DesignInspectionProblemTrackingID,
  kind: kindOf(step),
  author: step.CreaterName,
  firm: step.OrgName,
  time: timeText(step.CreateTime),
  text: step.Content,
  pictures: (ProblemImagesList ?? []).map(({ FileUrl }) => ({
    thumbnail: thumbnailAddressOf(FileUrl),
    path: ApplicationEx.fillSourceHost(FileUrl),
  })),
})

async function load(ID: string) {
  const { InspectionBatchName, CheckProblemModel: problem, BaseInfoModel } = await GetDsCheckProblemInfos(ID)
  const steps = BaseInfoModel ?? []
  return (
    problem && {
      InspectionBatchName,
      problem: reactive(problem),
      history: steps.map(entryOf),
      seen: lastSeenEventId(steps.map(eventOfDesignStep)),
    }
  )
}

function open({ id }: DesignAction, { problem, InspectionBatchName, seen }: Awaited<ReturnType<typeof load>>) {
  const { DesignInspectionCheckProblemID: ID, DesignInspectionBatchID, PrincipalID } = problem
  if (id !== TRANSFER_LIST_ACTION)
    return NativeUtil.openPage('dsProblemCommunicate', { ID, ProblemTrackingType: id, path: OWN, seen })
  return NativeUtil.openPage('designInspection', {
    DesignInspectionBatchID,
    InspectionBatchName,
    currentTab: 2,
    path: OWN,
    userInfoID: PrincipalID,
  })
}

/** Loads a design problem, and finds the actions that the user can take. The page `path` reloads after a change. */
export function useDesignProblem(ID: string, path: string) {
  const detail = useRecordDetail({
    id: ID,
    load: () => load(ID),
    silent: true,
    waiting: '',
    reloadOn: [REFRESH_LIST],
    opener: { path, event: REFRESH_LIST },
  })

  const allowed = computed(() => {
    const user = signedInUser()
    return detail.data && user
      ? allowedDesignActions(detail.data.problem, { ID: user.ID, hasRight: checkAuthCode })
      : []
  })
  /** Secondary actions are in the menu, but a single one is a button. */
  const actions = computed<RecordAction[]>(() => {
    const buttons = allowed.value.map((action) => ({
      ...action,
      text: action.name,
      run: () => open(action, detail.data!),
    }))
    const others = buttons.filter(({ isMain }) => !isMain)
    return blockActionsAfterFailedReload(detail, [
      ...others.map((other) => ({ ...other, inMenu: others.length > 1, isPlain: true })),
      ...buttons.filter(({ isMain }) => isMain),
    ])
  })

  const { run, send, beginNextRecord } = useRecordSending({
    reload: detail.noteChange,
    logLabel: '307',
    leavesWithoutAsking: true,
  })

  async function changePrincipal() {
    const { problem, seen } = detail.data!
    const person = await choosePerson({
      title: '选择主责人',
      event: 'r_s_p_n',
      online: true,
      checkerValue: [],
      searchStr: [{ OrgID: problem.ParentProjectOrgID }, null],
    })
    if (!person) return
    const { id: PrincipalID, username: PrincipalName, OrgID: PrincipalOrgID = '' } = person
    const wish = { DesignInspectionCheckProblemID: ID, PrincipalID, PrincipalName, PrincipalOrgID }
    await run(async () => {
      try {
        await send(async (_tell, saveLocalTime) => {
          await assertDesignStepNotLate(ID, TRANSFER_LIST_ACTION, seen)
          await ReAssignPrincipaler(wish, saveLocalTime)
        })
      } catch (error) {
        // Reloads the problem: the change may have arrived without a response, or another user may have been faster.
        detail.noteChange()
        // After a refusal the next attempt is a new decision, and needs a new key.
        if (isDefiniteRefusal(error) || error instanceof ChangedByOthersError) beginNextRecord()
        throw error
      }
      problem.PrincipalName = PrincipalName
      shell.toast('重新指派操作成功!')
      returnResultTo(path, REFRESH_LIST)
    }, '重新指派失败，请联系管理员！')
  }

  return { detail, actions, allowed, changePrincipal }
}
