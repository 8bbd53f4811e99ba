import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { alias } from './scripts/paths.ts'

// Unit tests run in the users' time zone on each machine.
process.env.TZ = 'Asia/Shanghai'

const include = ['{src,shell,server,UILiber,scripts}/**/*.test.ts']
/** Tests that set the time zone, which all threads of a process share. */
const ownProcess = ['server/times.test.ts', 'src/components/changeOrders/changeOrders.test.ts']

export default defineConfig({
  // Leaves the addresses of pictures as they are: on Windows, Vitest can't import "/logo/…".
  plugins: [vue({ template: { transformAssetUrls: false } })],
  resolve: { alias },
  test: {
    projects: [
      { extends: true, test: { name: 'threads', pool: 'threads', isolate: false, include, exclude: ownProcess } },
      { extends: true, test: { name: 'processes', pool: 'forks', include: ownProcess } },
    ],
    // Long enough for a busy machine.
    testTimeout: 300_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 20_000 } },
    environment: 'happy-dom',
    setupFiles: ['./tests/support/phone.ts'],
  },
})
