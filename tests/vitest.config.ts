import { defineConfig } from 'vitest/config'
import { alias } from '../scripts/paths.ts'
import { MAX_WAIT } from './support/patience.ts'

export default defineConfig({
  resolve: { alias },
  test: {
    projects: [
      { extends: true, test: { name: 'browser', include: ['tests/**/*.test.ts'] } },
      // Runs three tests again, with a server that writes its responses in another way. They take long, and "another
      // server" sorts before "browser": they start first, so that the run doesn't end by waiting for them.
      {
        extends: true,
        test: {
          name: 'another server',
          env: { OTHER_FORMS: 'true' },
          include: ['dailyInspection', 'specialInspection', 'changeOrders'].map((name) => `tests/${name}.test.ts`),
        },
      },
    ],
    globalSetup: ['tests/support/signedInPhones.ts'],
    runner: 'tests/support/runner.ts',
    // Without these flags garbage collection takes a quarter of the processor time.
    execArgv: ['--single-threaded-gc', '--max-semi-space-size=32'],
    // High limits, so that no test fails only because the machine is busy.
    testTimeout: 900_000,
    hookTimeout: 900_000,
    expect: { poll: { timeout: MAX_WAIT } },
    // Each test starts several phones. More tests at a time need a tenth more processor time and finish no sooner.
    maxWorkers: '75%',
    // Runs many files in one process. Otherwise each of them would load the sample server anew, for three seconds.
    isolate: false,
  },
})
