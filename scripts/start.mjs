import { spawn, spawnSync } from 'node:child_process'
import { installPackages, requireFreePorts, projectRoot } from './setup.mjs'

const { PORT = '8080' } = process.env
installPackages()
await requireFreePorts(PORT)
console.log('正在构建应用… (building the application)')
const { status } = spawnSync('npx', ['vite', 'build', '--logLevel', 'warn'], { cwd: projectRoot, stdio: 'inherit' })
if (status !== 0) process.exit(status ?? 1)

const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
  cwd: projectRoot,
  stdio: 'inherit',
  env: { PORT, DATA: `${projectRoot}.data`, SITE: `${projectRoot}dist`, ...process.env },
})
server.on('exit', (code) => process.exit(code ?? 0))
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal))
