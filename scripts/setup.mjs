import { execSync, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { fileURLToPath } from 'node:url'

export const projectRoot = fileURLToPath(new URL('..', import.meta.url))
const stamp = `${projectRoot}node_modules/.installed`

const run = (command) => execSync(command, { cwd: projectRoot, stdio: 'inherit' })

/** Installs the packages of the lock file if it has changed since the last installation. */
export function installPackages() {
  const lockHash = createHash('sha256')
    .update(readFileSync(`${projectRoot}package-lock.json`))
    .digest('hex')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === lockHash) return
  console.log('正在安装依赖… (installing packages)')
  // Without --no-save, npm 10 would write the lock file anew.
  const command = existsSync(`${projectRoot}node_modules`) ? 'install --no-save' : 'ci'
  run(`npm ${command} --no-audit --no-fund --loglevel=error`)
  writeFileSync(stamp, lockHash)
}

/** Ends the process with a message if another program uses one of the ports. */
export async function requireFreePorts(...ports) {
  for (const port of ports) {
    const probe = createServer().listen({ port: Number(port), host: '127.0.0.1' })
    const isFree = await once(probe, 'listening').then(
      () => true,
      () => false,
    )
    if (!isFree) {
      console.error(
        `Port ${port} is in use. Stop the program that has it, or set the variable PORT, for example to ${Number(ports[0]) + 10}.`,
      )
      process.exit(1)
    }
    probe.close()
    await once(probe, 'close')
  }
}

// The headless shell comes first: it needs a fifth less processor time, on which the browser tests depend.
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/** On macOS and Windows, browsers aren't on the PATH. */
const macAndWindowsBrowsers = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  'C:/Program Files/Google/Chrome/Application/chrome.exe',
  'C:/Program Files (x86)/Microsoft/Edge/Application/msedge.exe',
]

function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  for (const name of names) {
    const { status, stdout } = spawnSync('which', [name], { encoding: 'utf8' })
    if (status === 0) return stdout.trim()
  }
  return macAndWindowsBrowsers.find(existsSync)
}

/**
 * Returns the path of a Chromium for the browser tests: the one that CHROMIUM names, one on the PATH, or Chrome or Edge
 * on macOS and Windows. Without any of them, tries to install Debian's.
 */
export function installChromium() {
  const found = findChromium()
  if (found) return found
  if (process.getuid?.() === 0 && spawnSync('which', ['apt-get']).status === 0) {
    console.log('Installing Chromium…')
    run('apt-get update -q')
    run('apt-get install -y -q chromium-headless-shell fonts-noto-cjk')
  }
  const installed = findChromium()
  if (!installed) throw new Error('The browser tests need Chromium: install it, or name its path in CHROMIUM.')
  return installed
}
