import { AxiosError, type InternalAxiosRequestConfig } from 'axios'
import { findAction } from '../../server/http/controllers'
import { perform } from '../../server/http/perform'
import { FileStore } from '../../server/objectStorage/files'
import type { Store } from '../../server/store/store'
import { http } from '@/app/request'

/** The sample server without its port, for unit tests. Every request of the application reaches it. */
export class MemoryServer {
  private readonly files = new FileStore()
  /** At this request the network goes for good; or, after the server has acted, only the answer gets lost. */
  cut: { request: number; after: boolean } | null = null
  requests = 0

  constructor(private readonly store: Store) {
    http.defaults.adapter = (config: InternalAxiosRequestConfig) => this.answer(config)
  }

  private async answer(config: InternalAxiosRequestConfig) {
    this.requests++
    const { cut, requests } = this
    const isCut = cut !== null && (cut.after ? requests === cut.request : requests >= cut.request)
    const answer = !isCut || cut?.after ? await this.act(config) : null
    if (isCut) throw new AxiosError('cut', AxiosError.ERR_NETWORK, config)
    const text = JSON.stringify(answer)
    const data = config.responseType === 'blob' ? new Blob([text]) : text
    return { data, status: 200, statusText: '', headers: { date: new Date().toUTCString() }, config }
  }

  private async act({ url, data }: InternalAxiosRequestConfig) {
    const action = (await findAction(new URL(url!).pathname)) ?? null
    const { store, files } = this
    const body = Buffer.from(data as string)
    return perform(action, { query: new URLSearchParams(), headers: {}, body, store, files, tokenLifetime: 3_600_000 })
  }
}
