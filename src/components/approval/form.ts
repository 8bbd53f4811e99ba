import { EventUtil, useEvent } from '@/app/events'
import { type Form, type FormOptions, newSaveTime, useForm } from '@/components/form'
import { DOCUMENT_STATUS } from '@/services/workflow'
import { type PostRecord, sendAlone } from '@/sync/queue'
import { type DocumentValues, emptyDocument } from './values'

export interface DocumentFormOptions<Record extends object> extends Pick<
  FormOptions<DocumentValues<Record>>,
  'agree' | 'checks' | 'done' | 'free' | 'line' | 'startFailure' | 'texts'
> {
  record: Record
  /** The document is on the server: it is loaded anew when another page asks for it. */
  isStored?: boolean
  start: () => Promise<Partial<DocumentValues<Record>>>
  send: (values: DocumentValues<Record>, post: PostRecord) => Promise<unknown>
}

export interface DocumentForm<Record extends object> extends Form<DocumentValues<Record>> {
  /** On the server, where its author finds it again. */
  keepDraft(): Promise<void>
}

/**
 * The form of a document under approval. It is saved on the server as a draft, or submitted; going back keeps nothing.
 */
export function useDocumentForm<Record extends object>({
  record,
  isStored,
  start,
  send,
  ...options
}: DocumentFormOptions<Record>): DocumentForm<Record> {
  const form = useForm<DocumentValues<Record>>({
    ...options,
    values: { ...emptyDocument(record), saveLocalTime: newSaveTime() },
    start,
    send: (values) => sendAlone(values, (post) => send(values, post)),
  })
  if (isStored) {
    useEvent(EventUtil.ENUMS.REFRESH_LIST, form.retry)
  }
  const submitAs = async (status: number) => {
    // What is on its way stays what it is.
    if (form.busy) return
    form.values.wanted = status
    await form.submit()
  }
  return Object.create(form, {
    submit: { value: () => submitAs(DOCUMENT_STATUS.ON_SITE) },
    keepDraft: { value: () => submitAs(DOCUMENT_STATUS.DRAFT) },
  }) as DocumentForm<Record>
}
