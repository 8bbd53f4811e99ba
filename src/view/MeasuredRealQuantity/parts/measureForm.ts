import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { answerTo } from '@/components/chooser'
import { type Check, findMistake, type Form, keptRecord, useForm } from '@/components/form'
import { handedOver } from '@/components/handOver'
import { NativeUtil } from '@/native'
import { isLossConfirmed } from '@/native/confirming'
import { useQuery } from '@/router/query'
import { lastEditor } from '@/services/edits'
import { measureDrafts, MeasureService, type Party, type Selection } from '@/services/measuredQuantity'
import {
  COUNTS,
  isCounted,
  isHalfCounted,
  localMeasure,
  type MeasureValues,
  newMeasure,
  overStored,
  placeTitle,
  storedMeasure,
  valuesOfDraft,
} from '@/services/measuredQuantity/form'
import { currentProject } from '@/services/projects'

const { REFRESH_LIST } = EventUtil.ENUMS

const nothing = { model: {}, rows: [], photos: [], saveLocalTime: 0 } as unknown as MeasureValues

const checks: Check<MeasureValues>[] = [
  [({ rows }) => !rows.some(isHalfCounted), '请填写完整！'],
  [({ rows }) => rows.some(isCounted), '至少完成一个实测实量项', 'rows'],
]

/** Whoever replaces a record agrees to that before anything else. */
async function agreeToReplace(values: MeasureValues) {
  if (!(await isLossConfirmed('重新填报', '重新填报后，原实测数据将被覆盖，是否继续！'))) return false
  const mistake = findMistake(values, checks)
  if (mistake) shell.toast(mistake)
  return !mistake
}

/** What would be kept. Rates follow from the counts, and a server may have rounded them. */
const textOf = (values: Readonly<MeasureValues>) =>
  JSON.stringify(localMeasure(values), (field, value: unknown) => (field === 'PassRate' ? undefined : value))

/** The counts of one party for one item on a floor or in a room, from the first point to the server or to the drafts. */
export function useMeasureForm(party: Party) {
  const { saveLocalTime, MeasureID, path, parent } = useQuery({
    saveLocalTime: 'text',
    MeasureID: 'text',
    path: 'text',
    parent: 'text',
  })
  const kept = keptRecord(measureDrafts, localMeasure)
  /** As the server has it. */
  let stored = ''

  async function read(): Promise<MeasureValues> {
    if (saveLocalTime) return valuesOfDraft(await kept.open(saveLocalTime))
    if (MeasureID) return storedMeasure(MeasureID)
    const selection = handedOver<Selection>('selectQuantity')
    return selection ? newMeasure(selection, party, currentProject()) : nothing
  }

  /** The draft stays the same one. */
  async function storedNow() {
    const { model, rows, photos, seen } = await storedMeasure(MeasureID)
    model.Description ??= ''
    return { model, rows, photos, seen }
  }

  const form: Form<MeasureValues> = useForm({
    values: nothing,
    async start() {
      const values = await read()
      values.model.Description ??= ''
      if (MeasureID) stored = textOf(values)
      NativeUtil.setNativeTitleText(placeTitle(values.model))
      return values
    },
    ...(MeasureID ? { agree: agreeToReplace } : { checks }),
    ...(MeasureID &&
      !saveLocalTime && {
        newest: {
          read: storedNow,
          sendPhotos: (values) => MeasureService.sendPhotos(localMeasure(values)),
          idOf: ({ MeasureItemID }) => MeasureItemID,
          together: COUNTS,
          changed: ({ model }) => lastEditor(model ?? {}),
        },
      }),
    send: (values) => MeasureService.SaveMeasure(localMeasure(values), saveLocalTime ? overStored : undefined),
    draft: {
      ...kept.draft,
      onLeave: 'save',
      hasWork: (values) => values.rows.some(isCounted) && textOf(values) !== stored,
      whenFailed: '已保存为草稿',
      question: ['草稿', '是否删除草稿？'],
    },
    done() {
      NativeUtil.triggerIn(path || parent, REFRESH_LIST)
      answerTo('index', REFRESH_LIST)
    },
    texts: { sent: '上传数据成功!', drafted: '', removed: '' },
  })
  return { form, isDraft: Boolean(saveLocalTime), isStored: Boolean(MeasureID) }
}
