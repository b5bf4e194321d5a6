// Everything that a change must pass. Steps that do not wait for each other run side by side.
// `npm test -- sales` runs only the tests whose path names sales.
import { spawn } from 'node:child_process'
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { text } from 'node:stream/consumers'
import { installPackages } from './packages.mjs'

const results = { unit: '.data/unit-results.json', journeys: '.data/journey-results.json' }
const areas = process.argv.slice(2)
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

function endAll() {
  for (const step of running) step.kill()
}

/** What failed once. On a quiet machine that is a fault that shows now and then. */
const repeatedIn = ({ specs = [], suites = [] }) => [
  ...specs.filter(({ tests }) => tests.some(({ status }) => status === 'flaky')).map(({ file, line, title }) => `${file}:${line} ${title}`),
  ...suites.flatMap(repeatedIn),
]

/** Ends with the count of tests; a step without tests that failed counts as one. */
function finish(failed) {
  const unit = readResults(results.unit)
  const browserTests = readResults(results.journeys)
  const { expected = 0, flaky = 0, unexpected = 0 } = browserTests.stats ?? {}
  const passed = (unit.numPassedTests ?? 0) + expected + flaky
  const failures = (unit.numFailedTests ?? 0) + unexpected
  const nothingRan = !failed && passed === 0
  for (const name of repeatedIn(browserTests)) console.log(`Passed only when it was repeated: ${name}`)
  if (nothingRan) console.log(`No test has ${areas.join(' or ')} in its path`)
  console.log(`${secondsSince(start)} in all`)
  console.log(`${passed} passed, ${failed || nothingRan ? Math.max(failures, 1) : 0} failed`)
  process.exit(failed || nothingRan ? 1 : 0)
}

/** Runs one command and shows its output only when it fails: then everything ends. */
function step(name, command, { env, filters = [] } = {}) {
  const begun = Date.now()
  const [program, ...args] = [...command.split(' '), ...filters]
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
      endAll()
      finish(true)
    })
  })
}

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.on(signal, () => {
    endAll()
    process.exit(1)
  })
}

// Where the machine has no Chromium, it is installed beside the packages and the first steps.
const chromium = text(spawn(process.execPath, ['tools/chromium.mjs'], { stdio: ['inherit', 'pipe', 'inherit'] }).stdout)
installPackages()
mkdirSync('.data', { recursive: true })
for (const file of Object.values(results)) rmSync(file, { force: true })

// The browser tests take so much longer that the unit tests may go slowly beside them.
const besides = { TEST_WORKERS: process.env.TEST_WORKERS ?? Math.ceil(availableParallelism() / 2) }
const unitTests = `vitest run --passWithNoTests --reporter=default --reporter=json --outputFile.json=${results.unit}`
async function buildAndBrowse() {
  await step('build', 'vite build --logLevel warn')
  process.env.CHROMIUM = (await chromium).trim()
  if (!process.env.CHROMIUM) {
    endAll()
    finish(true)
  }
  await step('browser tests', 'playwright test --pass-with-no-tests --reporter=list,json', {
    filters: areas.map((area) => `/tests/.*${area}`), // it looks at whole paths, and the checkout may lie anywhere
    env: { PLAYWRIGHT_JSON_OUTPUT_FILE: results.journeys },
  })
}
await Promise.all([
  step('linter', 'npm run lint'),
  step('type check', 'npm run typecheck'),
  step('unit tests', unitTests, { filters: areas, env: besides }),
  buildAndBrowse(),
])
finish(false)
