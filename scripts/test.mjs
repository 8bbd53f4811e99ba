import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { installChromium, installPackages, root } from './setup.mjs'

installPackages()
const CHROMIUM = installChromium()
const reports = `${root}.cache/reports`
rmSync(reports, { recursive: true, force: true })
mkdirSync(reports, { recursive: true })

/** What a step prints appears when it ends, so that steps can run side by side. */
function step(name, command, ...args) {
  const started = Date.now()
  return new Promise((resolve) => {
    const output = []
    const child = spawn('npx', [command, ...args], { cwd: root, env: { ...process.env, CHROMIUM } })
    child.stdout.on('data', (chunk) => output.push(chunk))
    child.stderr.on('data', (chunk) => output.push(chunk))
    child.on('close', (code) => {
      const seconds = ((Date.now() - started) / 1000).toFixed(1)
      console.log(`\n== ${name}: ${code === 0 ? 'ok' : 'failed'} (${seconds} s)\n${Buffer.concat(output)}`)
      resolve(code === 0)
    })
  })
}

const vitest = (name, ...args) =>
  step(
    name,
    'vitest',
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${reports}/${name}.json`,
    ...args,
  )

/** The browser tests take the longest and need nothing but the build: everything else runs beside them. */
async function buildAndBrowse() {
  return (
    (await step('build', 'vite', 'build', '--logLevel', 'warn')) &&
    vitest('browser', '--config', 'tests/vitest.config.ts')
  )
}

const results = await Promise.all([
  buildAndBrowse(),
  step('format', 'prettier', '--check', '--log-level', 'warn', '.'),
  step('lint', 'eslint', '.', '--max-warnings', '0'),
  step('types', 'vue-tsc', '--noEmit'),
  step('worker types', 'vue-tsc', '--noEmit', '-p', 'shell/serviceWorker'),
  vitest('unit'),
])

let passed = 0
let failed = 0
for (const name of ['unit', 'browser']) {
  try {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(`${reports}/${name}.json`, 'utf8'))
    passed += numPassedTests
    failed += numFailedTests
  } catch {
    console.log(`The ${name} tests left no report.`)
    results.push(false)
  }
}
console.log(`${passed} passed, ${failed} failed`)
process.exit(results.every(Boolean) ? 0 : 1)
