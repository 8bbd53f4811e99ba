/*
 * Checks how rows of pass rates become the series of a chart, with the HTTP adapter replaced by a
 * fixed answer.
 */
import { expect, it } from 'vitest'
import { http } from '@/app/request'
import { GetMeasurePassRate, ProcessAcceptanceGetProcessAcceptanceTimelyPassRate } from './rates'

function answer(PostContent: unknown) {
  http.defaults.adapter = (config) =>
    Promise.resolve({
      config,
      data: { State: 1, Msg: '', PostContent },
      status: 200,
      statusText: '',
      headers: {},
    })
}

it('returns a rate for each party and measure item, also if the party has measured nothing', async () => {
  const row = (item: string, CheckObj: number, PassRate?: number) => ({
    MeasureItemID: item,
    MeasureItemName: item,
    CheckObj,
    PassRate,
  })
  // A row without a rate gives '0.00', while a party without a row gives '0'. Of the two rows of
  // party 3 for the same item the first counts: 0.8567, not 0.1.
  answer([row('抹灰', 3, 0.8567), row('地面', 1, 1), row('抹灰', 1), row('抹灰', 3, 0.1)])
  expect(await GetMeasurePassRate('section')).toEqual({
    categories: [
      { MeasureItemID: '抹灰', name: '抹灰' },
      { MeasureItemID: '地面', name: '地面' },
    ],
    series: [
      ['0.00', '100.00'],
      ['0', '0'],
      ['85.67', '0'],
    ],
  })
})

// 85 must stay '85.00'; treated as a fraction, it would become 8500.
it('keeps the rates of acceptances, which the server sends in percent', async () => {
  answer([{ Name: '模板安装', CCount: 85 }, { Name: '混凝土浇筑' }])
  expect((await ProcessAcceptanceGetProcessAcceptanceTimelyPassRate('section', 'p')).series).toEqual([
    ['85.00', '0.00'],
  ])
})
