import { useRoute } from 'vue-router'
import { reloadIfRefused } from '@/components/failure'
import {
  type FormOptions,
  createRequiredNestedFieldCheck,
  newSaveLocalTime,
  textUnlessRefusedOrPhotosLost,
  textUnlessRefused,
  useForm,
} from '@/components/form'
import { SUBMITTING_TEXT, UPLOADING_TEXT, uploadPhotos } from '@/components/photoUpload'
import { useOpenerReload } from '@/components/recordForm'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { useQuery } from '@/router/query'
import { type LastEditFields, lastEditorAndTime } from '@/services/edits'
import { deleteSentPhotoFiles } from '@/services/materialAcceptance'
import {
  CreateMaterialSealing,
  GetMaterialSealingModel,
  type MaterialSealing,
  SEALED_SAMPLE_STATUS,
  type SealingImage,
  type SealingToSave,
  UpdateMaterialSealing,
} from '@/services/materialSealing'
import { currentProject } from '@/services/projects'
import { todayText } from '@/utils'

const nothing = {
  MaterialTypeID: null,
  MaterialTypeName: null,
  MaterialName: null,
  BrandName: null,
  PlaceOrigin: null,
  UsePart: null,
  FromOrg: null,
  MaterialSealTime: null,
  MaterialModel: null,
  Spec: null,
  Remark: null,
  ProjectID: null,
  ProName: null,
  ProOrgID: null,
}

type Sample = Record<keyof typeof nothing, string | null> & LastEditFields
/** Photos that are already on the server have a `MaterialSealingImageID`. */
type SamplePhoto = GridPhoto & Partial<SealingImage>

interface SampleValues {
  saveLocalTime: string
  sample: Sample
  pics: SamplePhoto[]
}

function newSample(): Sample {
  const { ProID = null, ProName = null, OrgID = null } = currentProject() ?? {}
  return { ...nothing, ProjectID: ProID, ProName, ProOrgID: OrgID, MaterialSealTime: todayText() }
}

const checks: FormOptions<SampleValues>['checks'] = [
  [({ pics }) => pics.length, '至少需要一张照片', 'pics'],
  createRequiredNestedFieldCheck('sample', 'MaterialTypeID', '请选择材料分类'),
  createRequiredNestedFieldCheck('sample', 'MaterialName', '请输入材料名称'),
  createRequiredNestedFieldCheck('sample', 'BrandName', '请输入品牌'),
  createRequiredNestedFieldCheck('sample', 'PlaceOrigin', '请输入产地'),
  createRequiredNestedFieldCheck('sample', 'UsePart', '请输入使用部位'),
  createRequiredNestedFieldCheck('sample', 'FromOrg', '请输入送样单位'),
  createRequiredNestedFieldCheck('sample', 'MaterialSealTime', '请选择封样日期'),
  createRequiredNestedFieldCheck('sample', 'MaterialModel', '请输入型号'),
  createRequiredNestedFieldCheck('sample', 'Spec', '请输入规格属性'),
]

/**
 * Builds the request: the loaded photos, removed ones marked as deleted, then the new ones. The first remaining photo
 * becomes the cover.
 */
export function buildSealingRequest(
  sample: Sample,
  loaded: readonly SealingImage[],
  pics: readonly SamplePhoto[],
  added: readonly string[],
): SealingToSave {
  const kept = new Set(pics.map(({ MaterialSealingImageID }) => MaterialSealingImageID))
  const images: SealingImage[] = [
    ...loaded.map((image) => ({ ...image, IsDeleted: !kept.has(image.MaterialSealingImageID) })),
    ...added.map((FileUrl) => ({ FileUrl })),
  ]
  return {
    MaterialSealing: {
      ...(sample as Partial<MaterialSealing>),
      Status: SEALED_SAMPLE_STATUS.APPROVED,
      ImgUrl: images.find(({ IsDeleted }) => !IsDeleted)?.FileUrl,
    },
    MaterialSealingImagesList: images,
  }
}

const sendPhotos = ({ pics }: SampleValues, tell: (progress: string) => void) =>
  uploadPhotos(
    pics.filter(({ MaterialSealingImageID }) => !MaterialSealingImageID),
    tell,
  )

/** The form for a new sealed sample of the current project, or for changes to a stored one. */
export function useSealedSampleForm() {
  const isEdit = useRoute().name === 'materialAcceptanceSampleEdit'
  const { id } = useQuery({ id: 'text' })
  const { done, onTooLate } = useOpenerReload()

  async function loadRecord() {
    if (!id) throw new Error('no id')
    const { MaterialSealing: sample, MaterialSealingImagesList: pics } = await GetMaterialSealingModel(id)
    return { sample, pics }
  }

  return useForm<SampleValues>({
    values: { saveLocalTime: newSaveLocalTime(), sample: newSample(), pics: [] },
    ...(isEdit && {
      loadRecord,
      loadFailure: id ? textUnlessRefused('获取失败') : '参数非法',
      newest: { read: loadRecord, sendPhotos, lastEditor: ({ sample }) => lastEditorAndTime(sample ?? {}) },
    }),
    checks,
    async send(values, tell, before) {
      const { saveLocalTime, sample, pics } = values
      const files = await sendPhotos(values, tell)
      tell(SUBMITTING_TEXT)
      const save = isEdit ? UpdateMaterialSealing : CreateMaterialSealing
      const request = buildSealingRequest(
        sample,
        before.pics as SealingImage[],
        pics,
        files.map(({ Address }) => Address),
      )
      await save(request, { saveLocalTime }).catch(reloadIfRefused(onTooLate))
      await deleteSentPhotoFiles({ pics, imgTree: [] })
    },
    texts: { waiting: UPLOADING_TEXT, offline: '无可用网络', failed: textUnlessRefusedOrPhotosLost('提交失败') },
    done,
  })
}
