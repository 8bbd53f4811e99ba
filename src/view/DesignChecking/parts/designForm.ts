import { ref } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { ApplicationEx, thumbnailOf, UploadFailure } from '@/app/objectStorage'
import { answerTo } from '@/components/chooser'
import { type Check, type Form, newSaveTime, useForm } from '@/components/form'
import type { GridPhoto } from '@/components/PicAdd/photos'
import { day } from '@/components/problemForm'
import { NativeUtil } from '@/native'
import type { PhotoRecord } from '@/native/photos/records'
import { useQuery } from '@/router/query'
import {
  CreateDesignInspectionCheckProblem, designDraft, type DesignImage, type DesignLevel, designLevels, type DesignProblemDraft,
  GetDsCheckProblemInfos, keepDesignDraft, type KeptDesignProblem, removeDesignDraft, UpdateDsProblem,
} from '@/services/designInspection'
import { timeText } from '@/utils'

const { REFRESH_LIST } = EventUtil.ENUMS
const LATEST = 'LATELY_DS_PROBLEM_DATA'
const remembered = ['RectificationType', 'PrincipalName', 'PrincipalID', 'PrincipalOrgID', 'CcAccountStr', 'CcAccountNameStr'] as const

type FormPhoto = GridPhoto & Partial<DesignImage>

export interface DesignValues extends DesignProblemDraft {
  saveLocalTime: string
  photos: FormPhoto[]
}

const empty = (): DesignValues => ({
  saveLocalTime: newSaveTime(), photos: [], DesignInspectionBatchID: null, DesignInspectionTemplateID: null, ParentProjectID: '',
  ParentProName: '', ParentProjectOrgID: '', Position: null, PositionID: null, DesignInspectionCheckItemID: null,
  DesignInspectionCheckItemName: null, RectificationType: null, RectificationDate: null, ProblemDescription: '', Solution: '',
  IsDesignChange: 1, DrawingTime: day(3), ProblemLevelID: null, ProblemLevelName: null, PrincipalID: null, PrincipalName: null,
  PrincipalOrgID: null, RetestID: null, RetestName: null, RetestOrgID: null, CcAccountStr: null, CcAccountNameStr: null,
  ImgUrl: '', Status: 1, CreateTime: day(0),
})

const checks: Check<DesignValues>[] = [
  [({ photos }) => photos.length, '至少拍摄一张问题图片', '问题照片'],
  [({ Position }) => Position, '请选择部位'],
  [({ DesignInspectionCheckItemID }) => DesignInspectionCheckItemID, '请选择问题分类', '问题属性'],
  [({ RectificationType }) => RectificationType, '请选择是否整改', '本次是否整改'],
  [({ RectificationType, RectificationDate }) => RectificationType !== 1 || RectificationDate, '请选择整改期限'],
  [({ ProblemDescription }) => ProblemDescription, '请选择问题描述'],
  [({ Solution }) => Solution, '请选择解决方案'],
  [({ IsDesignChange, DrawingTime }) => !IsDesignChange || DrawingTime, '请选择出图时间'],
  [({ PrincipalID }) => PrincipalID, '请选择主责人'],
  [({ RetestID }) => RetestID, '请选择其他责任人', '复验人'],
]

type Latest = Record<string, Partial<DesignValues> | undefined>
const latest = () => NativeUtil.storage<Latest>(LATEST) ?? {}

function remember(values: DesignValues) {
  const choices = Object.fromEntries(remembered.map((field) => [field, values[field]]))
  NativeUtil.storage(LATEST, { ...latest(), [values.DesignInspectionBatchID ?? '']: choices })
}

/** The problem with its photos; of the server's pictures those are named that are gone from the form. */
function bodyOf({ saveLocalTime, photos, ...model }: DesignValues, loaded: readonly FormPhoto[]): KeptDesignProblem {
  const kept = new Set(photos.map((photo) => photo.DesignInspectionCheckProblemImgID))
  const removed = loaded.map((photo) => photo.DesignInspectionCheckProblemImgID!).filter((id) => !kept.has(id))
  return {
    saveLocalTime, missionStatus: 0, CheckProblemModel: { ...model, ImgUrl: photos[0]?.thumb ?? '' },
    BaseInfoModel: { ProblemImagesList: [
      ...photos.map((photo, index) => ({ ...photo, index }) as unknown as PhotoRecord),
      ...removed.map((DesignInspectionCheckProblemImgID) => ({ DesignInspectionCheckProblemImgID, IsDeleted: 1 as const })),
    ] },
  }
}

const dayOf = (date: string | null) => timeText(date, 'yyyy-MM-dd') || null

/** A new problem of a batch, a draft, or one that the server has and nobody has released. */
export function useDesignForm() {
  const query = useQuery({
    ID: 'text', saveLocalTime: 'text', path: 'text', DesignInspectionBatchID: 'text', DesignInspectionTemplateID: 'text',
    ParentProjectID: 'text', ParentProName: 'text', ParentProjectOrgID: 'text', PrincipalID: 'text', PrincipalName: 'text',
    PrincipalOrgID: 'text',
  })
  const { ID, saveLocalTime, path, PrincipalID, PrincipalName, PrincipalOrgID } = query
  const levels = ref<DesignLevel[]>([])
  let loaded: FormPhoto[] = []
  let stored: KeptDesignProblem | undefined

  function fresh(): Partial<DesignValues> {
    const { DesignInspectionBatchID, DesignInspectionTemplateID, ParentProjectID, ParentProName, ParentProjectOrgID } = query
    const before = latest()[DesignInspectionBatchID]
    return {
      DesignInspectionBatchID: DesignInspectionBatchID || null, DesignInspectionTemplateID: DesignInspectionTemplateID || null,
      ParentProjectID, ParentProName, ParentProjectOrgID, RetestID: PrincipalID || null, RetestName: PrincipalName || null,
      RetestOrgID: PrincipalOrgID || null, ...before, ...(before?.RectificationType === 1 && { RectificationDate: day(7) }),
    }
  }

  async function draft(): Promise<Partial<DesignValues>> {
    stored = await designDraft(saveLocalTime)
    if (!stored) throw new Error(`no draft ${saveLocalTime}`)
    const photos = (stored.BaseInfoModel?.ProblemImagesList ?? []) as FormPhoto[]
    return { ...stored.CheckProblemModel, photos, saveLocalTime }
  }

  async function record(): Promise<Partial<DesignValues>> {
    const { CheckProblemModel: model, BaseInfoModel } = await GetDsCheckProblemInfos(ID)
    loaded = (BaseInfoModel ?? []).flatMap(({ ProblemImagesList }) => ProblemImagesList ?? []).map((image) => {
      const target = ApplicationEx.fillSourceHost(image.FileUrl)
      return { ...image, thumb: thumbnailOf(image.FileUrl), target, isOnlineEdit: true }
    })
    const dates = { RectificationDate: dayOf(model.RectificationDate), DrawingTime: dayOf(model.DrawingTime) }
    return { ...model, ...dates, photos: [...loaded] }
  }

  async function send(values: DesignValues) {
    try {
      await (ID ? UpdateDsProblem : CreateDesignInspectionCheckProblem)(bodyOf(values, loaded))
    } catch (error) {
      if (error instanceof UploadFailure) shell.toast('照片上传失败')
      throw error
    }
  }

  const form: Form<DesignValues> = useForm<DesignValues>({
    values: empty(),
    async start() {
      levels.value = await designLevels().catch(() => [])
      return ID ? record() : saveLocalTime ? draft() : fresh()
    },
    startFailure: '获取数据失败',
    checks, send, onSubmit: remember, free: Boolean(ID),
    ...(!ID && { draft: {
      save: (values) => keepDesignDraft(bodyOf(values, [])),
      remove: () => removeDesignDraft(form.values.saveLocalTime),
      undo: () => (stored ? keepDesignDraft(stored) : removeDesignDraft(form.values.saveLocalTime)),
      checks: [[({ photos }) => photos.length, '保存草稿需要至少存在一张照片']],
      onLeave: 'ask', hasWork: ({ photos }) => photos.length, question: ['草稿', '是否删除草稿？'],
    } }),
    done() {
      NativeUtil.triggerIn('index', REFRESH_LIST)
      answerTo(path, REFRESH_LIST)
    },
    texts: {
      sent: ID ? '修改成功' : '提交成功', offline: '提交失败', drafted: '保存成功!', removed: '已删除该草稿!',
      removeFailed: '删除草稿失败!', unsaved: '问题还没有保存，是否继续退出页面？',
    },
  })
  if (ID) NativeUtil.setNativeTitleText('编辑问题')
  return { form, levels, isOnline: Boolean(ID), isDraft: Boolean(saveLocalTime) }
}
