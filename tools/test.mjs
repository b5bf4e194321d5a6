// Everything that a change must pass. Steps that do not wait for each other run side by side.
import { spawn, spawnSync } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { installPackages } from './packages.mjs'

const results = { unit: '.data/unit-results.json', journeys: '.data/journey-results.json' }
const running = new Set()
const start = Date.now()

const secondsSince = (moment) => `${((Date.now() - moment) / 1000).toFixed(1)} s`

function readResults(file) {
  try {
    return JSON.parse(readFileSync(file, 'utf8'))
  } catch {
    return {}
  }
}

/** Ends with the count of tests; a step without tests that failed counts as one. */
function finish(failed) {
  const unit = readResults(results.unit)
  const { expected = 0, flaky = 0, unexpected = 0 } = readResults(results.journeys).stats ?? {}
  const failures = (unit.numFailedTests ?? 0) + unexpected
  console.log(`${secondsSince(start)} in all`)
  console.log(`${(unit.numPassedTests ?? 0) + expected + flaky} passed, ${failed ? Math.max(failures, 1) : 0} failed`)
  process.exit(failed ? 1 : 0)
}

/** Runs one command and shows its output only when it fails: then everything ends. */
function step(name, command, env = {}) {
  const begun = Date.now()
  const [program, ...args] = command.split(' ')
  const child = spawn(program, args, { env: { ...process.env, ...env }, stdio: ['ignore', 'pipe', 'pipe'] })
  running.add(child)
  const output = []
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (part) => output.push(part))
  return new Promise((done) => {
    child.once('close', (code) => {
      running.delete(child)
      console.log(`${code === 0 ? '✓' : '✗'} ${name}, ${secondsSince(begun)}`)
      if (code === 0) return done()
      process.stdout.write(Buffer.concat(output))
      for (const other of running) other.kill()
      finish(true)
    })
  })
}

installPackages()
const chromium = spawnSync(process.execPath, ['tools/chromium.mjs'], { stdio: ['inherit', 'pipe', 'inherit'] })
if (chromium.status !== 0) process.exit(1)
process.env.CHROMIUM = chromium.stdout.toString().trim()
mkdirSync('.data', { recursive: true })
for (const file of Object.values(results)) rmSync(file, { force: true })

await Promise.all([
  step('linter', 'npm run lint'),
  step('type check', 'npm run typecheck'),
  step('build', 'vite build --logLevel warn'),
  step('unit tests', `vitest run --reporter=default --reporter=json --outputFile.json=${results.unit}`),
])
await step('browser tests', 'playwright test --reporter=list,json', { PLAYWRIGHT_JSON_OUTPUT_FILE: results.journeys })
finish(false)
