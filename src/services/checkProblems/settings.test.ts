import { shell } from '@shell'
import { expect, it } from 'vitest'
import { memoryDatabase } from '../../../tests/support/memoryDatabase'
import { DBUtils } from '@/db'
import { readProblemSettings } from '.'

const levels = (...names: string[]) => JSON.stringify(names.map((level) => ({ level })))

it.each([
  ['more than two levels', { A: levels('轻', '中', '重'), B: '3' }, { levels: ['轻', '中'], daysToDeadline: 3 }],
  ['no levels', { A: levels(), B: '' }, { levels: ['一般', '重要'], daysToDeadline: 7 }],
  ['levels that are no JSON', { A: '一般，重要', B: '3' }, { levels: ['一般', '重要'], daysToDeadline: 3 }],
])('forms get valid settings from a company that has set %s', async (_name, values, settings) => {
  Object.assign(shell, { database: await memoryDatabase() })
  await DBUtils.openDatabase('zelmora', '')
  await DBUtils.saveRecords(
    't_parameter',
    'ParameterID',
    Object.entries(values).map(([Code, Value]) => ({ ParameterID: Code, Code, Value })),
  )
  expect(await readProblemSettings()).toEqual(settings)
})
