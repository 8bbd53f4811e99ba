import { ref } from 'vue'
import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { logFailure } from '@/app/failureLog'
import { ApplicationEx, thumbnailAddressOf } from '@/app/objectStorage'
import { isFileUploadError } from '@/app/objectStorage/failure'
import { returnResultTo } from '@/components/chooser'
import { type Form, createLocalRecordDraftOptions, useForm } from '@/components/form'
import { NativeUtil } from '@/native'
import { deleteUnusedPhotoFiles } from '@/native/photos/owners'
import { useQuery } from '@/router/query'
import {
  CreateDesignInspectionCheckProblem,
  DESIGN_PROBLEM_STEP,
  designProblemDrafts,
  type DesignLevel,
  readDesignProblemLevels,
  GetDsCheckProblemInfos,
  type LocalDesignProblem,
  uploadDesignProblemPhotos,
  UpdateDsProblem,
} from '@/services/designInspection'
import { dayText, sortedByCreateTime } from '@/utils'
import {
  localDesignProblemFromValues,
  designProblemChecks,
  type DesignProblemValues,
  emptyDesignProblemValues,
  type DesignFormPhoto,
  newDesignProblemValues,
  storeLatestDesignChoices,
} from './designValues'

const { REFRESH_LIST } = EventUtil.ENUMS
const dayOf = (date: string | null) => dayText(date) || null

/** The form for a design problem: a new one, a draft, or one on the server that wasn't released yet. */
export function useDesignProblemForm() {
  const query = useQuery({
    ID: 'text',
    saveLocalTime: 'text',
    path: 'text',
    DesignInspectionBatchID: 'text',
    DesignInspectionTemplateID: 'text',
    ParentProjectID: 'text',
    ParentProName: 'text',
    ParentProjectOrgID: 'text',
    PrincipalID: 'text',
    PrincipalName: 'text',
    PrincipalOrgID: 'text',
  })
  const { ID, saveLocalTime, path } = query
  const levels = ref<DesignLevel[]>([])
  let editor: { name?: string; time?: string } = {}
  const kept = createLocalRecordDraftOptions(designProblemDrafts, (values: DesignProblemValues) =>
    localDesignProblemFromValues(values, []),
  )

  async function draft(): Promise<Partial<DesignProblemValues>> {
    const stored = await kept.open(saveLocalTime)
    const photos = (stored.BaseInfoModel?.ProblemImagesList ?? []) as DesignFormPhoto[]
    return { ...stored.CheckProblemModel, photos, saveLocalTime }
  }

  async function record(): Promise<Partial<DesignProblemValues>> {
    const { CheckProblemModel: model, BaseInfoModel } = await GetDsCheckProblemInfos(ID)
    const steps = sortedByCreateTime((BaseInfoModel ?? []).map(({ ProblemTracking }) => ProblemTracking))
    const edit = steps.findLast(({ ProblemTrackingType }) => ProblemTrackingType === DESIGN_PROBLEM_STEP.EDIT)
    editor = { name: edit?.CreaterName, time: edit?.CreateTime }
    const photos = (BaseInfoModel ?? [])
      .flatMap(({ ProblemImagesList }) => ProblemImagesList ?? [])
      .map((image) => {
        const target = ApplicationEx.fillSourceHost(image.FileUrl)
        return { ...image, thumb: thumbnailAddressOf(image.FileUrl), target, isOnlineEdit: true }
      })
    const dates = { RectificationDate: dayOf(model.RectificationDate), DrawingTime: dayOf(model.DrawingTime) }
    return { ...model, ...dates, photos }
  }

  async function post(
    send: (body: LocalDesignProblem) => Promise<unknown>,
    values: DesignProblemValues,
    loaded: readonly DesignFormPhoto[] = [],
  ) {
    try {
      await send(localDesignProblemFromValues(values, loaded))
    } catch (error) {
      if (isFileUploadError(error)) shell.toast('照片上传失败')
      throw error
    }
  }

  const form: Form<DesignProblemValues> = useForm<DesignProblemValues>({
    values: emptyDesignProblemValues(),
    async loadRecord() {
      levels.value = await readDesignProblemLevels().catch(() => [])
      return ID ? record() : saveLocalTime ? draft() : newDesignProblemValues(query)
    },
    checks: designProblemChecks,
    send: (values, _tell, before) =>
      post(ID ? UpdateDsProblem : CreateDesignInspectionCheckProblem, values, before.photos),
    onSubmit: storeLatestDesignChoices,
    reportsUnconfirmed: !ID,
    ...(ID && {
      newest: {
        read: record,
        sendPhotos: (values) => post(uploadDesignProblemPhotos, values),
        together: ['RectificationType', 'RectificationDate'],
        lastEditor: () => editor,
      },
    }),
    ...(!ID && {
      draft: {
        ...kept.draft,
        checks: [[({ photos }) => photos.length, '保存草稿需要至少存在一张照片']],
        onLeave: 'ask',
        deleteQuestion: ['草稿', '是否删除草稿？'],
      },
    }),
    done() {
      // The edited photos have been uploaded: the phone no longer needs their files.
      if (ID) deleteUnusedPhotoFiles(form.values.photos).catch(logFailure)
      NativeUtil.triggerIn('index', REFRESH_LIST)
      returnResultTo(path, REFRESH_LIST)
    },
    texts: {
      sent: ID ? '修改成功' : '提交成功',
      offline: '提交失败',
      drafted: '保存成功!',
      removed: '已删除该草稿!',
      removeFailed: '删除草稿失败!',
      unsaved: '问题还没有保存，是否继续退出页面？',
    },
  })
  if (ID) NativeUtil.setNativeTitleText('编辑问题')
  return { form, levels, isOnline: Boolean(ID), isDraft: Boolean(saveLocalTime) }
}
