import { AxiosError, type InternalAxiosRequestConfig } from 'axios'
import { findAction } from '../../server/http/controllers'
import { performAction } from '../../server/http/perform'
import { FileStore } from '../../server/objectStorage/files'
import type { Store } from '../../server/store/store'
import type { SendAnswer } from '../../shell/services/transfers'
import { http } from '@/app/request'

/** The sample server without a port, for unit tests. It takes every request of the application. */
export class MemoryServer {
  private readonly files = new FileStore()
  /**
   * Requests from this number on fail. With `after` only this one fails: it is carried out, and its response is lost.
   */
  cut: { request: number; after: boolean } | null = null
  requests = 0

  constructor(private readonly store: Store) {
    http.defaults.adapter = (config: InternalAxiosRequestConfig) => this.answer(config)
  }

  private isCut() {
    this.requests++
    const { cut, requests } = this
    return cut !== null && (cut.after ? requests === cut.request : requests >= cut.request)
  }

  /**
   * Takes the place of `shell.transfers.send`: accepts any file. An upload counts as a request, and can fail like one.
   */
  readonly takeFile = (): Promise<SendAnswer> => {
    const Address = `file-${this.requests}.jpg`
    const text = JSON.stringify({ State: 1, PostContent: [{ Address, FileType: '.jpg', FileName: Address }] })
    return Promise.resolve({ status: this.isCut() ? 0 : 200, text, header: () => null })
  }

  private async answer(config: InternalAxiosRequestConfig) {
    const isCut = this.isCut()
    const answer = !isCut || this.cut?.after ? await this.act(config) : null
    if (isCut) throw new AxiosError('cut', AxiosError.ERR_NETWORK, config)
    const text = JSON.stringify(answer)
    const data = config.responseType === 'blob' ? new Blob([text]) : text
    return { data, status: 200, statusText: '', headers: { date: new Date().toUTCString() }, config }
  }

  private async act({ url, data }: InternalAxiosRequestConfig) {
    const { pathname } = new URL(url!)
    const action = (await findAction(pathname)) ?? null
    const { store, files } = this
    const body = Buffer.from(data as string)
    return performAction(action, {
      query: new URLSearchParams(),
      headers: {},
      body,
      store,
      files,
      tokenLifetime: 3_600_000,
    })
  }
}
