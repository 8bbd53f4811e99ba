import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync, realpathSync, rmSync } from 'node:fs'
import { getPriority, setPriority } from 'node:os'
import { installChromium, installPackages, projectRoot } from './setup.mjs'

installPackages()
const CHROMIUM = installChromium()
const reports = `${projectRoot}.cache/reports`
rmSync(reports, { recursive: true, force: true })
mkdirSync(reports, { recursive: true })

/** The steps that take longest, one after the other. All others run beside them with a lower priority. */
const longestWay = ['build', 'browser']

/** Gives linting more memory for short-lived objects, which saves a fifth of its processor time. */
const roomy = { NODE_OPTIONS: `${process.env.NODE_OPTIONS ?? ''} --max-semi-space-size=128` }

const failedSteps = []

/** Prints a step's output when the step ends, as several steps run side by side. */
function step(name, program, ...args) {
  const started = Date.now()
  return new Promise((resolve) => {
    const output = []
    const env = { ...process.env, CHROMIUM, ...(name === 'lint' && roomy) }
    // On Windows, Vitest fails if the user has entered the folder's name in small letters.
    const cwd = realpathSync.native(projectRoot)
    const child = spawn(process.execPath, [`node_modules/${program}`, ...args], { cwd, env })
    if (!longestWay.includes(name)) setPriority(child.pid, Math.min(getPriority() + 5, 19))
    child.stdout.on('data', (chunk) => output.push(chunk))
    child.stderr.on('data', (chunk) => output.push(chunk))
    child.on('close', (code) => {
      const seconds = ((Date.now() - started) / 1000).toFixed(1)
      console.log(`\n== ${name}: ${code === 0 ? 'ok' : 'failed'} (${seconds} s)\n${Buffer.concat(output)}`)
      if (code !== 0) failedSteps.push(name)
      resolve(code === 0)
    })
  })
}

const vitest = (name, ...args) =>
  step(
    name,
    'vitest/vitest.mjs',
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${reports}/${name}.json`,
    ...args,
  )

/** Builds the application, then runs the browser tests without waiting for the other steps. */
async function buildAndBrowse() {
  return (
    (await step('build', 'vite/bin/vite.js', 'build', '--logLevel', 'warn')) &&
    vitest('browser', '--config', 'tests/vitest.config.ts')
  )
}

const results = await Promise.all([
  buildAndBrowse(),
  step('format', 'prettier/bin/prettier.cjs', '--check', '--log-level', 'warn', '.'),
  step('lint', 'eslint/bin/eslint.js', '.', '--max-warnings', '0'),
  step('types', 'vue-tsc/bin/vue-tsc.js', '--noEmit'),
  step('worker types', 'vue-tsc/bin/vue-tsc.js', '--noEmit', '-p', 'shell/serviceWorker'),
  vitest('unit'),
])

let passed = 0
let failed = 0
const failures = []
for (const name of ['unit', 'browser']) {
  try {
    const report = JSON.parse(readFileSync(`${reports}/${name}.json`, 'utf8'))
    passed += report.numPassedTests
    failed += report.numFailedTests
    for (const file of report.testResults) {
      const tests = file.assertionResults.filter((test) => test.status === 'failed')
      // A file that fails before its first test has only a message of its own.
      if (file.status === 'failed' && !tests.length) failures.push(`${file.name}\n${file.message}`)
      for (const test of tests) failures.push(`${file.name}: ${test.fullName}\n${test.failureMessages.join('\n')}`)
    }
  } catch {
    console.log(`The ${name} tests left no report.`)
    results.push(false)
  }
}
// Repeats the failures at the end of the log, where they are found first.
for (const failure of failures) console.log(`\nFAILED ${failure.replaceAll(projectRoot, '')}`)
// A step may also fail because of an error outside any test.
if (failedSteps.length) console.log(`\nFAILED steps, each with its output above: ${failedSteps.join(', ')}`)
console.log(`${passed} passed, ${failed} failed`)
process.exit(results.every(Boolean) ? 0 : 1)
