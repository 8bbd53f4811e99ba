import { computed, reactive } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { thumbnailOf, ApplicationEx } from '@/app/objectStorage'
import { checkAuthCode, signedInUser } from '@/app/permissions'
import { refusalOf } from '@/app/request'
import { answerTo } from '@/components/chooser'
import { choosePerson } from '@/components/choosePeople'
import { type Action, onceLoaded, useDetail } from '@/components/detail'
import { useSending } from '@/components/form/sending'
import { ENUMS } from '@/config/enums'
import { NativeUtil } from '@/native'
import {
  assertDesignSeen,
  type DesignAction,
  designActions,
  designHappeningOf,
  type DesignTrackingAnswer,
  GetDsCheckProblemInfos,
  HAND_OVER,
  ReAssignPrincipaler,
} from '@/services/designInspection'
import { Overtaken, seenOf } from '@/sync/seen'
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
    thumbnail: thumbnailOf(FileUrl),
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
      seen: seenOf(steps.map(designHappeningOf)),
    }
  )
}

function open({ id }: DesignAction, { problem, InspectionBatchName, seen }: Awaited<ReturnType<typeof load>>) {
  const { DesignInspectionCheckProblemID: ID, DesignInspectionBatchID, PrincipalID } = problem
  if (id !== HAND_OVER)
    return NativeUtil.openPage('dsProblemCommunicate', { ID, ProblemTrackingType: id, path: OWN, seen })
  return NativeUtil.openPage('designInspection', {
    DesignInspectionBatchID,
    InspectionBatchName,
    currentTab: 2,
    path: OWN,
    userInfoID: PrincipalID,
  })
}

/** A problem with what the user may do to it. Only a list that has named itself hears of changes. */
export function useDesignRecord(ID: string, path: string) {
  const detail = useDetail({
    load: () => load(ID),
    silent: true,
    waiting: '',
    reloadOn: [REFRESH_LIST],
    opener: { path, event: REFRESH_LIST },
  })

  const allowed = computed(() => {
    const user = signedInUser()
    return detail.data && user ? designActions(detail.data.problem, { ID: user.ID, holds: checkAuthCode }) : []
  })
  /** A single one needs no menu. */
  const actions = computed<Action[]>(() => {
    const buttons = allowed.value.map((action) => ({
      ...action,
      text: action.name,
      run: () => open(action, detail.data!),
    }))
    const others = buttons.filter(({ isMain }) => !isMain)
    return onceLoaded(detail, [
      ...others.map((other) => ({ ...other, inMenu: others.length > 1, isPlain: true })),
      ...buttons.filter(({ isMain }) => isMain),
    ])
  })

  const { run, send, endRecord } = useSending({ reload: detail.changed, line: '307', free: true })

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
          await assertDesignSeen(ID, HAND_OVER, seen)
          await ReAssignPrincipaler(wish, saveLocalTime)
        })
      } catch (error) {
        // He may have been replaced all the same, or somebody else has gone on with the problem.
        detail.changed()
        // What he does then is another decision.
        if (refusalOf(error) || error instanceof Overtaken) endRecord()
        throw error
      }
      problem.PrincipalName = PrincipalName
      shell.toast('重新指派操作成功!')
      answerTo(path, REFRESH_LIST)
    }, '重新指派失败，请联系管理员！')
  }

  return { detail, actions, allowed, changePrincipal }
}
