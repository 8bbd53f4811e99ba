import type { InternalAxiosRequestConfig } from 'axios'
import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import '../../../tests/support/memoryPhone'
import { EventUtil } from '@/app/events'
import { http } from '@/app/request'
import { CheckProblemService, ProblemRecordService } from '@/services/checkProblems'
import ProblemPage from './index.vue'

vi.mock('vue-router', () => ({ useRoute: () => ({ query: {} }) }))

it('after a change to a problem, the list updates the row of this problem without loading all rows again', async () => {
  const problems = ['A', 'B'].map((CheckProblemID) => ({
    CheckProblemID,
    Status: 1,
    CreateTime: '2026-03-02 08:00:00',
  }))
  const page = { Items: problems, CurrentPage: 1, TotalPages: 1, TotalItems: 2 }
  let loads = 0
  http.defaults.adapter = (config: InternalAxiosRequestConfig) => {
    const isList = config.url!.includes('AppAuthPage')
    loads += Number(isList)
    const data = JSON.stringify({ State: 1, PostContent: isList ? page : [] })
    return Promise.resolve({ data, status: 200, statusText: '', headers: {}, config })
  }
  vi.spyOn(CheckProblemService, 'countDailyDrafts').mockResolvedValue(0)
  const problem = { ...problems[1], Status: 2 }
  vi.spyOn(ProblemRecordService, 'GetSingleCheckProblem').mockResolvedValue({ problem } as never)
  const app = createApp(ProblemPage)
  // Hides warnings about components of the UI library that this test doesn't register.
  app.config.warnHandler = () => undefined
  const root = document.body.appendChild(document.createElement('div'))
  app.mount(root)
  const states = () => [...root.querySelectorAll('.row')].map((row) => /待整改|待销项/.exec(row.textContent)?.[0])
  await vi.waitFor(() => expect(states()).toEqual(['待整改', '待整改']), 2000)

  EventUtil.trigger('_f_i_r_l_k_', { CheckProblemID: 'B' })
  await vi.waitFor(() => expect(states()).toEqual(['待整改', '待销项']), 2000)
  expect(loads).toBe(1)
  app.unmount()
})
