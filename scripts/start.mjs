import { spawn, spawnSync } from 'node:child_process'
import { installPackages, root } from './setup.mjs'

installPackages()
const { status } = spawnSync('npx', ['vite', 'build', '--logLevel', 'warn'], { cwd: root, stdio: 'inherit' })
if (status !== 0) process.exit(status ?? 1)

const server = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
  cwd: root,
  stdio: 'inherit',
  env: { PORT: '8080', DATA: `${root}.data`, SITE: `${root}dist`, ...process.env },
})
server.on('exit', (code) => process.exit(code ?? 0))
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal))
