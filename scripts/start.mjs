import { spawnSync } from 'node:child_process'
import { installPackages, projectRoot, requireFreePorts } from './setup.mjs'

const { PORT = '8080' } = process.env
installPackages()
await requireFreePorts(PORT)
console.log('正在构建应用… (building the application)')
process.chdir(projectRoot)
const build = ['node_modules/vite/bin/vite.js', 'build', '--logLevel', 'warn']
const { status } = spawnSync(process.execPath, build, { stdio: 'inherit' })
if (status !== 0) process.exit(status ?? 1)

// Runs the server in this process. As a child it would need the signals passed on.
Object.assign(process.env, { PORT, DATA: '.data', SITE: 'dist', ...process.env })
await import('tsx')
await import('../server/main.ts')
