import { EventUtil, useEvent } from '@/app/events'
import { type Form, type FormOptions, newSaveLocalTime, useForm } from '@/components/form'
import { logFailure } from '@/app/failureLog'
import { refusalOf } from '@/app/request'
import { APPROVAL_DOCUMENT_STATUS } from '@/services/workflow'
import { describeLastStepIfUsersTurn } from '@/services/workflow/happenings'
import { type PostRecord, sendRecordExclusively } from '@/sync/queue'
import { withOverrides } from '@/utils/withOwn'
import { type DocumentValues, emptyDocumentValues } from './values'

export interface DocumentFormOptions<Record extends object> extends Pick<
  FormOptions<DocumentValues<Record>>,
  'confirmSending' | 'checks' | 'done' | 'leavesWithoutAsking' | 'logLabel' | 'loadFailure' | 'texts'
> {
  record: Record
  /** The document exists on the server: the form reloads it when another page has changed it. */
  isStored?: boolean
  loadRecord: () => Promise<Partial<DocumentValues<Record>>>
  send: (values: DocumentValues<Record>, post: PostRecord) => Promise<unknown>
}

export interface DocumentForm<Record extends object> extends Form<DocumentValues<Record>> {
  /** Saves the document as a draft on the server, not on the phone. */
  saveServerDraft(): Promise<void>
}

/** A document that was sent back stays with its author until he starts its approval again. */
const RETURNED_TEXT = '内容已保存，请打开单据重新发起'

/**
 * Returns a text that tells the author to submit the document again; undefined if he needn't. After a lost response,
 * the document may have been submitted and then sent back by an approver: the new content is saved, but not submitted.
 */
async function returnedText(id: unknown): Promise<string | undefined> {
  const event = typeof id === 'string' && (await describeLastStepIfUsersTurn(id).catch(logFailure))
  return event ? `${event}，${RETURNED_TEXT}` : undefined
}

/**
 * The form of an approval document, which is submitted, or saved as a draft on the server. No draft is stored on the
 * phone.
 */
export function useApprovalDocumentForm<Record extends object>({
  record,
  isStored,
  loadRecord,
  send,
  ...options
}: DocumentFormOptions<Record>): DocumentForm<Record> {
  /** An attempt had no response: the server may have stored the document. */
  let isUncertain = false
  let returned: string | undefined

  async function transmit(values: DocumentValues<Record>, post: PostRecord) {
    let id: unknown
    const postDocument: PostRecord = async (action, content) => {
      const answer = await post(action, content)
      id ??= answer.PostContent
      return answer as never
    }
    try {
      await send(values, postDocument)
    } catch (error) {
      isUncertain ||= !refusalOf(error)
      throw error
    }
    if (values.isEdit) returned = RETURNED_TEXT
    else if (isUncertain) returned = await returnedText(id)
  }

  const form = useForm<DocumentValues<Record>>({
    ...options,
    coversWhileLoading: true,
    get texts() {
      return { ...options.texts, sent: returned ?? options.texts?.sent }
    },
    values: { ...emptyDocumentValues(record), saveLocalTime: newSaveLocalTime() },
    loadRecord,
    send: (values) => sendRecordExclusively(values, (post) => transmit(values, post)),
  })
  if (isStored) {
    useEvent(EventUtil.ENUMS.REFRESH_LIST, form.reload)
  }
  const submitAs = async (status: number) => {
    // A tap during sending must not turn a draft into a submitted document, or the reverse.
    if (form.busy) return
    form.values.requestedStatus = status
    await form.submit()
    // Otherwise going back after a refused draft would ask about unsaved changes, even if nothing was entered.
    form.values.requestedStatus = APPROVAL_DOCUMENT_STATUS.ON_SITE
  }
  return withOverrides(form, {
    submit: () => submitAs(APPROVAL_DOCUMENT_STATUS.ON_SITE),
    saveServerDraft: () => submitAs(APPROVAL_DOCUMENT_STATUS.DRAFT),
  })
}
