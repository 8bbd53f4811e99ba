import { shell } from '@shell'
import { EventUtil } from '@/app/events'
import { isOffline } from '@/app/online'
import { returnResultTo } from '@/components/chooser'
import {
  type FormCheck,
  findMistakeMessage,
  type Form,
  createLocalRecordDraftOptions,
  useForm,
} from '@/components/form'
import { readHandedOverRecord } from '@/components/handOver'
import { NativeUtil } from '@/native'
import { askToConfirmLoss } from '@/native/confirming'
import { runWithWaitingLayer } from '@/native/waiting'
import { useQuery } from '@/router/query'
import { lastEditorAndTime } from '@/services/edits'
import { measureDrafts, MeasureService, type MeasuringParty, type MeasureSelection } from '@/services/measuredQuantity'
import {
  hasPointCounts,
  hasIncompletePointCounts,
  toLocalMeasure,
  type MeasureFormValues,
  createMeasureFormValues,
  measuredPlaceTitle,
  fetchMeasureFormValues,
  measureFormValuesOfDraft,
} from '@/services/measuredQuantity/form'
import {
  fetchStoredMeasure,
  POINT_COUNT_FIELDS,
  type StoredMeasure,
  withSeenSubItems,
} from '@/services/measuredQuantity/storedRecord'
import { currentProject } from '@/services/projects'

const { REFRESH_LIST } = EventUtil.ENUMS

const nothing = { model: {}, rows: [], photos: [], saveLocalTime: 0 } as unknown as MeasureFormValues

const isMeasured: FormCheck<MeasureFormValues> = [
  ({ rows }) => rows.some(hasPointCounts),
  '至少完成一个实测实量项',
  'rows',
]
const checks: FormCheck<MeasureFormValues>[] = [
  [({ rows }) => !rows.some(hasIncompletePointCounts), '请填写完整！'],
  isMeasured,
]

export const askToReplace = () => askToConfirmLoss('重新填报', '重新填报后，原实测数据将被覆盖，是否继续！')

/** Asks the user whether to replace the stored record, and only then checks the values. */
async function agreeToReplace(values: MeasureFormValues) {
  if (!(await askToReplace())) return false
  const mistake = findMistakeMessage(values, checks)
  if (mistake) shell.toast(mistake)
  return !mistake
}

/** The values as text, to notice changes. Leaves out the rates: they follow from the counts, and servers may round them. */
const textOf = (values: Readonly<MeasureFormValues>) =>
  JSON.stringify(toLocalMeasure(values), (field, value: unknown) => (field === 'PassRate' ? undefined : value))

/** The form for one party's counts of an item on a floor or in a room: a new record, a stored one or a draft. */
export function useMeasureForm(party: MeasuringParty) {
  const { saveLocalTime, MeasureID, path, parent } = useQuery({
    saveLocalTime: 'text',
    MeasureID: 'text',
    path: 'text',
    parent: 'text',
  })
  const kept = createLocalRecordDraftOptions(measureDrafts, toLocalMeasure)
  /** The values as text, as they were when the form was opened. */
  let opened = textOf(nothing)

  /** The server's record for the same party, item and place, as read before sending; null if there is none. */
  let stored: StoredMeasure | null | undefined

  /**
   * Asks before a new record replaces one that the server has for the user's party: the phone had no network when the
   * form was opened, or a colleague has measured since.
   */
  async function agreeToReplaceUnseen(values: MeasureFormValues) {
    // Without a network the form becomes a draft, and asks when the draft is sent.
    if (isOffline()) return true
    const record = toLocalMeasure(values)
    stored = await runWithWaitingLayer(async () => {
      // Uploads the photos first: this may take minutes, in which colleagues measure, too.
      await MeasureService.sendPhotos(record)
      return fetchStoredMeasure(record)
    })
    return Boolean(values.model.MeasureID) || !stored || askToReplace()
  }

  async function read(): Promise<MeasureFormValues> {
    if (saveLocalTime) return measureFormValuesOfDraft(await kept.open(saveLocalTime))
    if (MeasureID) return fetchMeasureFormValues(MeasureID)
    const selection = readHandedOverRecord<MeasureSelection>('selectQuantity')
    return selection ? createMeasureFormValues(selection, party, currentProject()) : nothing
  }

  /** Reads the current record without its `saveLocalTime`, since the form keeps its own. */
  async function storedNow() {
    const { model, rows, photos, seen } = await fetchMeasureFormValues(MeasureID)
    model.Description ??= ''
    stored = seen
    return { model, rows, photos, seen }
  }

  const form: Form<MeasureFormValues> = useForm({
    values: nothing,
    async loadRecord() {
      const values = await read()
      values.model.Description ??= ''
      opened = textOf(values)
      NativeUtil.setNativeTitleText(measuredPlaceTitle(values.model))
      return values
    },
    ...(MeasureID ? { confirmSending: agreeToReplace } : { checks, confirmSending: agreeToReplaceUnseen }),
    ...(MeasureID &&
      !saveLocalTime && {
        newest: {
          read: storedNow,
          sendPhotos: (values) => MeasureService.sendPhotos(toLocalMeasure(values)),
          idOf: ({ MeasureItemID }) => MeasureItemID,
          together: POINT_COUNT_FIELDS,
          lastEditor: ({ model }) => lastEditorAndTime(model ?? {}),
        },
      }),
    send: (values) => MeasureService.SaveMeasure(toLocalMeasure(values), stored),
    draft: {
      ...kept.draft,
      checks: [isMeasured],
      onLeave: 'save',
      hasWork: (values) => textOf(values) !== opened,
      whenFailed: '已保存为草稿',
      deleteQuestion: ['草稿', '是否删除草稿？'],
      onNoResponse(attempt) {
        kept.draft.onNoResponse(attempt)
        form.values.seen = withSeenSubItems(attempt.seen, attempt.rows.filter(hasPointCounts))
      },
    },
    done() {
      NativeUtil.triggerIn(path || parent, REFRESH_LIST)
      returnResultTo('index', REFRESH_LIST)
    },
    texts: { sent: '上传数据成功!', drafted: '', removed: '' },
  })
  return { form, isDraft: Boolean(saveLocalTime), isStored: Boolean(MeasureID) }
}
