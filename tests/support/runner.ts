import { mkdirSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import type { RunnerTask, RunnerTestCase, RunnerTestSuite } from 'vitest'
import { TestRunner } from 'vitest'

const REPORTS = join(import.meta.dirname, '../../.cache/reports')

/** Saves a screenshot and the log of each open phone. Must run before the test closes its phones. */
async function keepTraces(task: RunnerTask) {
  // Imported only now, to get the module that the tests have loaded: this file is loaded before them.
  const { openPhones } = await import('./site')
  const name = [basename(task.file.name, '.test.ts'), ...(task === task.file ? [] : [task.name])].join(' ')
  const path = join(REPORTS, name.replace(/[^\p{L}\p{N}]+/gu, '-').slice(0, 80))
  mkdirSync(REPORTS, { recursive: true })
  await Promise.all(
    [...openPhones].map(async (phone, index) => {
      const target = `${path}-${index + 1}`
      writeFileSync(`${target}.log`, await phone.log())
      await phone.page.screenshot({ path: `${target}.png`, timeout: 10_000 }).catch(() => undefined)
    }),
  )
}

export default class extends TestRunner {
  onTaskFinished = async (test: RunnerTestCase) => {
    if (test.result?.state === 'fail') await keepTraces(test)
  }

  override async onBeforeRunSuite(suite: RunnerTestSuite) {
    await super.onBeforeRunSuite(suite)
    // The hook that is added last runs first: the phones are still open then.
    TestRunner.getSuiteHooks(suite).afterAll.push(async () => {
      if (suite.result?.state === 'fail') await keepTraces(suite)
    })
  }
}
