import { showAndLogFailure } from '@/app/errorLog'
import { EventUtil } from '@/app/events'
import { choose } from '@/components/choose'
import { returnResultTo } from '@/components/chooser'
import {
  type FormCheck,
  type Form,
  createRequiredFieldCheck,
  type FormOutcome,
  useForm,
  refusalReasonOrText,
} from '@/components/form'
import { NativeUtil } from '@/native'
import { createTapGuard, runUntilDismissed } from '@/native/waiting'
import { useQuery } from '@/router/query'
import {
  GetPageListPrimaryContractRange,
  type LocalProgressReport,
  progressReportDrafts,
} from '@/services/imageProgress'
import { currentProject } from '@/services/projects'
import type { ReportPointMarker } from './pointEditor'
import { MISSION_STATUS } from '@/sync/missionStatus'

const { REFRESH_LIST } = EventUtil.ENUMS

const checks: FormCheck<LocalProgressReport>[] = [
  [({ pics }) => pics.length, '至少需要一张照片', 'pics'],
  createRequiredFieldCheck('ReportPointID', '请选择上报点'),
  createRequiredFieldCheck('Status', '请选择进度状态'),
  [({ Remark }) => Remark.trim(), '请输入进度描述', 'Remark'],
]

/** The form in which the user reports the progress of the buildings at a point. */
export function useProgressReportForm() {
  const query = useQuery({
    id: 'text',
    name: 'text',
    pid: 'text',
    call: 'text',
    parent: 'text',
    path: 'text',
    saveLocalTime: 'text',
  })

  const form: Form<LocalProgressReport> = useForm<LocalProgressReport>({
    values: {
      saveLocalTime: Date.now(),
      missionStatus: MISSION_STATUS.DRAFT,
      pics: [],
      Point: '',
      ReportPointID: '',
      BuildingIDStr: '',
      BuildingNameStr: '',
      AcccountList: [],
      Status: null,
      Remark: '',
      ContractRangeID: query.id,
      ProjectID: currentProject()?.ProID ?? '',
    },
    loadRecord: async () => (query.saveLocalTime ? progressReportDrafts.open(query.saveLocalTime) : null),
    loadFailure: '获取草稿失败',
    checks,
    send: progressReportDrafts.send,
    draft: {
      save: (report) => progressReportDrafts.save(report),
      remove: progressReportDrafts.remove,
      // Saves changes to an existing draft when the user goes back, since the page has no button for it.
      onLeave: query.saveLocalTime ? 'save' : 'drop',
      whenOffline: true,
    },
    texts: { failed: refusalReasonOrText('提交失败') },
    logLabel: '144',
    done(outcome: FormOutcome) {
      NativeUtil.triggerIn('index', REFRESH_LIST)
      if (query.saveLocalTime && query.path) NativeUtil.triggerIn(query.path, REFRESH_LIST)
      returnResultTo(outcome === 'sent' ? query.parent : '', query.call)
    },
  })
  const { values } = form

  /**
   * Returns the id, name and drawing of the section. A draft holds only the id, so name and drawing are loaded. Null if
   * the user cancels the loading.
   */
  async function findSection() {
    const { ContractRangeID: id, ProjectID: ProID } = values
    if (!query.saveLocalTime) return { id, name: query.name, pid: query.pid }
    const sections = await runUntilDismissed(() => GetPageListPrimaryContractRange({ ProID }))
    if (!sections) return null
    const section = sections.find(({ PrimaryContractRangeID }) => PrimaryContractRangeID === id)
    return { id, name: section?.PrimaryContractRangeName ?? '', pid: section?.ProjectPicID ?? '' }
  }

  async function choosePoint() {
    try {
      const section = await findSection()
      const marker =
        section &&
        (await choose<ReportPointMarker>('imageProgressSettingPoint', { ...section, select: true }, '_i_r_s_p_c_b_k_'))
      if (!marker) return
      const { Point, ReportPointID = '', buildingData } = marker
      Object.assign(values, {
        Point,
        ReportPointID,
        BuildingIDStr: buildingData.map(({ BuildingID }) => BuildingID).join(),
        BuildingNameStr: buildingData.map(({ BuildingName }) => BuildingName).join(),
      })
    } catch (error) {
      showAndLogFailure(error)
    }
  }
  const once = createTapGuard()

  return { form, choosePoint: () => once(choosePoint) }
}
