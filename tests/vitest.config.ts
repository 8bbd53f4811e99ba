import { defineConfig } from 'vitest/config'
import { alias } from '../vitest.config.ts'
import { PATIENCE } from './support/patience.ts'

export default defineConfig({
  resolve: { alias },
  test: {
    projects: [
      { extends: true, test: { name: 'browser', include: ['tests/**/*.test.ts'] } },
      // Some main roads once more, with a server that writes its answers in another way. They are long: by their
      // project's name they come first, so that none of them is left over at the end.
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
    // Tidying up would take a quarter of a process's work.
    execArgv: ['--single-threaded-gc', '--max-semi-space-size=32'],
    // A busy machine takes its time, and changes no result.
    testTimeout: 900_000,
    hookTimeout: 900_000,
    expect: { poll: { timeout: PATIENCE } },
    // Each test starts several phones. More tests at a time take a tenth more of the processors, and end no sooner.
    maxWorkers: '75%',
    // Files follow each other in one process: loading the sample server anew takes each of them three seconds.
    isolate: false,
  },
})
