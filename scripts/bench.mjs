import { spawnSync } from 'node:child_process'
import { installChromium, installPackages, projectRoot } from './setup.mjs'

installPackages()
const env = { ...process.env, CHROMIUM: installChromium() }
const run = (...args) => spawnSync('npx', args, { cwd: projectRoot, stdio: 'inherit', env }).status ?? 1

process.exit(
  run('vite', 'build', '--logLevel', 'error') ||
    run('tsx', process.argv[2] === 'years' ? 'tests/yearsBench.ts' : 'tests/bench.ts'),
)
