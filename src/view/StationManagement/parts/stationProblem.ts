import { EventUtil } from '@/app/events'
import { type Form, useForm } from '@/components/form'
import {
  emptyFoundProblemValues,
  foundProblemChecks,
  localProblemFromFoundProblemValues,
  type FoundProblemValues,
  newProblemValues,
  currentProjectFields,
  useFoundProblemChoosers,
  problemValuesOfDraft,
} from '@/components/problemForm'
import { NativeUtil } from '@/native'
import { useQuery } from '@/router/query'
import { PROBLEM_TYPE, CHECK_PROBLEM_TYPE } from '@/services/checkProblems'
import type { LocalProblem } from '@/services/checkProblems'
import { currentProject, storedProjects } from '@/services/projects'
import {
  type ProblemFieldsOfStation,
  readStationProblemsInSession,
  type StationProblem,
} from '@/services/stationManagement'
import {
  findStationProblem,
  saveStationProblem,
  problemPlaceOfStation,
  deleteStationProblemDraft,
} from '@/services/stationManagement/problems'
import { type MissionStatus } from '@/sync/missionStatus'

const DAYS = 7

export const emptyStationProblem = {
  ...emptyFoundProblemValues,
  CheckProblemType: CHECK_PROBLEM_TYPE.QUALITY as number | null,
  ProblemDescription: '旁站登记问题',
}

/** Converts a problem to values of the form. Missing fields get defaults, such as the user or a deadline in a week. */
export function toProblemFormValues(problem: Partial<StationProblem>): Partial<FoundProblemValues> {
  const fresh = newProblemValues({ daysToDeadline: DAYS })
  const known = problemValuesOfDraft(problem as unknown as LocalProblem)
  return { ...fresh, ...known, RectificationDate: known.RectificationDate ?? fresh.RectificationDate }
}

/** Reads the project of the record, which may not be the current one. */
async function projectOf({ ProjectID: ProID, ProjectName }: ProblemFieldsOfStation) {
  if (!ProID || ProID === currentProject()?.ProID) return currentProjectFields()
  const project = (await storedProjects()).find((each) => each.ProID === ProID)
  return { ProID, ProName: ProjectName ?? '', OrgID: project?.OrgID ?? '' }
}

export async function newStationProblemValues(info: ProblemFieldsOfStation): Promise<Partial<FoundProblemValues>> {
  const { checkItemID: CheckItemID, checkItemName: CheckItemName } = info
  return toProblemFormValues({
    ...problemPlaceOfStation(info),
    ...(await projectOf(info)),
    CheckItemID: CheckItemID ?? '',
    CheckItemName: CheckItemName ?? '',
  })
}

export function toStationProblem(values: FoundProblemValues, missionStatus: MissionStatus): StationProblem {
  const { IsMark = [], ...problem }: Partial<LocalProblem> = localProblemFromFoundProblemValues(values, missionStatus)
  delete problem.CreateTime
  return {
    ...(problem as unknown as StationProblem),
    pics: [],
    ProblemType: PROBLEM_TYPE.SIDE_STATION,
    ProjectPicTagJson: IsMark.length ? JSON.stringify(IsMark) : [],
  }
}

/** The form for a problem found while supervising a work step. The problem is stored in the record and sent with it. */
export function useStationProblem() {
  const { saveLocalTime, path } = useQuery({ saveLocalTime: 'text', path: 'text' })
  const { REFRESH_LIST, BACK_BUTTON } = EventUtil.ENUMS
  const tell = () => NativeUtil.triggerIn(path, REFRESH_LIST)

  async function loadRecord() {
    const stored = saveLocalTime && findStationProblem(saveLocalTime)
    if (stored) return toProblemFormValues(stored)
    const info = readStationProblemsInSession()?.info
    if (saveLocalTime || !info) throw new Error('the record is no longer open')
    return newStationProblemValues(info)
  }

  const keepAs = (missionStatus: MissionStatus) => async (values: FoundProblemValues) => {
    saveStationProblem(toStationProblem(values, missionStatus))
    await Promise.resolve(tell())
  }

  const form: Form<FoundProblemValues> = useForm<FoundProblemValues>({
    values: emptyStationProblem,
    loadRecord,
    loadFailure: '参数错误',
    checks: foundProblemChecks,
    sendsOffline: true,
    send: keepAs(200),
    draft: {
      save: keepAs(0),
      remove: async () => {
        if (deleteStationProblemDraft(form.values.saveLocalTime)) tell()
      },
      onLeave: 'ask',
    },
    done: () => EventUtil.trigger(BACK_BUTTON, { answered: true }),
    texts: { sent: '保存成功', failed: '保存失败', removed: '', unsaved: '问题还没有保存，是否继续退出页面？' },
  })
  return {
    form,
    choices: useFoundProblemChoosers(form.values, 'constructionAddProblem'),
    isDraft: Boolean(saveLocalTime),
  }
}
