import { defineConfig } from 'vitest/config'
import { alias } from '../vitest.config.ts'
import { PATIENCE } from './support/patience.ts'

export default defineConfig({
  resolve: { alias },
  test: {
    include: ['tests/**/*.test.ts'],
    globalSetup: ['tests/support/signedInPhones.ts'],
    runner: 'tests/support/runner.ts',
    // A busy machine takes its time, and changes no result.
    testTimeout: 900_000,
    hookTimeout: 900_000,
    expect: { poll: { timeout: PATIENCE } },
    // Phones often wait for a clock, but each test starts several of them.
    maxWorkers: '75%',
  },
})
