import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

const path = (relative: string) => fileURLToPath(new URL(relative, import.meta.url))

export const alias = [
  { find: /^@shell$/, replacement: path('./shell/client.ts') },
  { find: /^@shell\//, replacement: path('./shell/') },
  { find: /^@\//, replacement: path('./src/') },
]

export default defineConfig({
  plugins: [vue()],
  resolve: { alias },
  test: {
    include: ['{src,shell,server,UILiber,scripts}/**/*.test.ts'],
    // A busy machine takes its time, and changes no result.
    testTimeout: 30_000,
    hookTimeout: 60_000,
    environment: 'happy-dom',
    setupFiles: ['./tests/support/phone.ts'],
  },
})
