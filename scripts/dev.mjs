import { spawn } from 'node:child_process'
import { installPackages, requireFreePorts, projectRoot } from './setup.mjs'

installPackages()
const port = process.env.PORT ?? '8080'
const serverPort = String(Number(port) + 1)
await requireFreePorts(port, serverPort)

const run = (args, env) =>
  spawn(process.execPath, args, {
    cwd: projectRoot,
    stdio: 'inherit',
    env: { ...process.env, ...env },
  })
const running = [
  run(['--import', 'tsx', '--watch', 'server/main.ts'], {
    PORT: serverPort,
    DATA: `${projectRoot}.data`,
    SITE: `${projectRoot}public`,
    APPLICATION: `http://localhost:${port}`,
  }),
  run(['node_modules/vite/bin/vite.js', '--port', port, '--strictPort'], { SERVER_PORT: serverPort }),
]
const stop = () => running.forEach((each) => each.kill())
for (const each of running) each.on('exit', stop)
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, stop)
