import { computed, reactive, ref, shallowRef } from 'vue'
import { shell } from '@shell'
import { UploadFailure, UploadRefusal } from '@/app/objectStorage/failure'
import { type TellProgress, useRecordSending } from '@/components/form/sending'
import { confirmLeaving } from '@/components/leaving'
import { uploadPhotos } from '@/components/photoUpload'
import type { GridPhoto } from '@/native/photos/gridPhotos'
import { AntiepidemicAreaCreate, type AreaWithDisinfections, dayWithSlashes } from '@/services/epidemicPrevention'
import { currentProject } from '@/services/projects'

function failureOf(error: unknown): string | undefined {
  if (error instanceof UploadRefusal) return '远端状态异常，无法完成图片上传'
  return error instanceof UploadFailure ? '图片上传失败' : undefined
}

/** The state of the dialog in which the user records a disinfection. It stays open if sending fails. */
export function useDisinfectionDialog(day: () => string, reload: () => void) {
  const area = ref<AreaWithDisinfections | null>(null)
  const record = reactive<{ photos: GridPhoto[]; Remark: string }>({ photos: [], Remark: '' })
  const { busy, run, send: post, beginNextRecord } = useRecordSending({ reload })
  /** The area whose record is being sent. The user may close its dialog meanwhile and open that of another area. */
  const sending = shallowRef<AreaWithDisinfections>()

  const hasInput = () => record.photos.length > 0 || record.Remark.trim() !== ''

  function close() {
    beginNextRecord()
    area.value = null
    record.photos = []
    record.Remark = ''
  }

  async function send({ AreaID, ArealName, list }: AreaWithDisinfections, tell: TellProgress, saveLocalTime: string) {
    const { ProID: ProjectID = '', ProName: ProjectName = '' } = currentProject() ?? {}
    const { photos, Remark } = record
    const CheckDate = dayWithSlashes(day())
    const Appendix = JSON.stringify((await uploadPhotos(photos, tell)).map(({ Address }) => Address))
    await AntiepidemicAreaCreate(
      { AreaID, ArealName, ObjIndex: list.length, ProjectID, ProjectName, CheckDate, Remark, Appendix },
      saveLocalTime,
    )
  }

  return {
    area,
    record,
    hasInput,
    busy: computed(() => busy.value && area.value === sending.value),
    close,
    /** For the back key, which is easily pressed by mistake: asks the user before his photos and text are lost. */
    async leave() {
      if (!hasInput() || (await confirmLeaving('消杀记录还没有上传，是否继续退出？'))) close()
    },
    open(chosen: AreaWithDisinfections) {
      area.value = chosen
    },
    async submit() {
      const chosen = area.value
      if (!record.photos.length) return shell.toast('至少上传照片一张照片')
      if (!chosen) return
      await run(async () => {
        sending.value = chosen
        await post((tell, saveLocalTime) => send(chosen, tell, saveLocalTime), '正在上传图片...')
        reload()
        shell.toast('上传成功')
        if (area.value === chosen) close()
      }, failureOf)
    },
  }
}

export type DisinfectionDialog = ReturnType<typeof useDisinfectionDialog>
