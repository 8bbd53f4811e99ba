import { AxiosError, type AxiosResponse, type InternalAxiosRequestConfig } from 'axios'
import { shell } from '@shell'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { type SampleServer, startServer } from '../../server/start'
import { memoryDatabase } from '../../tests/support/memoryDatabase'
import { memoryPhone } from '../../tests/support/memoryPhone'
import { http, post } from '@/app/request'
import { DBUtils } from '@/db'
import { emptyStates, synchronise } from './run'

let server: SampleServer
let count = 0
beforeAll(async () => { server = await startServer({ port: 0 }) })
afterAll(() => server.close())

http.defaults.adapter = async (config: InternalAxiosRequestConfig) => {
  count++
  const address = config.url!.replace('https://server.test', server.url)
  const answer = await fetch(address, { method: 'POST', body: config.data as string })
  const data = config.responseType === 'arraybuffer' ? await answer.arrayBuffer() : await answer.text()
  return { data, status: answer.status, statusText: '', headers: Object.fromEntries(answer.headers), config }
}

it('runs', async () => {
  const database = await memoryDatabase()
  Object.assign(shell, { database })
  await DBUtils.openDatabase('zelmora', '')
  const login = await post<object>('login', { PostContent: { UserName: '13800000001', Password: 'site2026' } })
  memoryPhone.storage.set('UserToken', JSON.stringify(login.Msg))
  for (let i = 0; i < 3; i++) {
    count = 0
    const start = performance.now()
    const states = await emptyStates()
    console.log(await synchronise(states), performance.now() - start, count)
    console.log(Object.entries(states).map(([k, s]) => `${k} ${s.nowVal}/${s.total} ${s.status}`).join('\n'))
  }
  const { rows } = await DBUtils.sql.execute('SELECT name FROM sqlite_master WHERE type = \'table\'')
  for (const { name } of rows) console.log(name, (await DBUtils.sql.execute(`SELECT count(*) c FROM ${name}`)).rows[0]!.c)
})
