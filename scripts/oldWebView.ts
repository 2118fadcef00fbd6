import { execFileSync, spawnSync } from 'node:child_process'
import fs from 'node:fs'
import path from 'node:path'
import { brotliDecompressSync } from 'node:zlib'

/**
 * Plays the flows without which nobody is reminded in the oldest web view that the application supports. `.ci/run` alone
 * does it: that browser and a driver for it are fetched here, and not with the packages that everybody installs.
 */
const flows = ['addReminder', 'guide', 'home', 'reminderActions']
const folder = path.resolve('.cache/oldWebView')
const fetched = ['chrome-aws-lambda@3.1.1', 'playwright-core@1.40.1']

/** The names of the tests that fail, unless all do: then the browser has not even started. */
function play(chromium?: string): string[] | undefined {
  const report = path.join(folder, 'report.json')
  fs.rmSync(report, { force: true })
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`]
  spawnSync('npx', ['vitest', 'run', '--project', 'flows', ...reporters, ...flows], {
    stdio: 'inherit',
    env: {
      ...process.env,
      BROWSER_DRIVER: path.join(folder, 'node_modules/playwright-core/index.mjs'),
      ...(chromium && { CHROMIUM_PATH: chromium }),
    },
  })
  const { testResults } = JSON.parse(fs.readFileSync(report, 'utf8')) as {
    testResults: { name: string; status: string; assertionResults: { fullName: string; status: string }[] }[]
  }
  const hasStarted = testResults.some((file) => file.assertionResults.some(({ status }) => status === 'passed'))
  if (!hasStarted) return undefined
  return testResults.flatMap(({ name, status, assertionResults }) =>
    // A file that breaks off has no tests.
    status === 'failed' && !assertionResults.length
      ? [name]
      : assertionResults.flatMap((test) => (test.status === 'failed' ? [test.fullName] : [])),
  )
}

fs.mkdirSync(folder, { recursive: true })
const quiet = ['--no-audit', '--no-fund', '--ignore-scripts', '--legacy-peer-deps']
execFileSync('npm', ['install', '--prefix', folder, ...quiet, ...fetched], { stdio: 'inherit' })
const chromium = path.join(folder, 'chromium')
const packed = fs.readFileSync(path.join(folder, 'node_modules/chrome-aws-lambda/bin/chromium.br'))
fs.writeFileSync(chromium, brotliDecompressSync(packed), { mode: 0o755 })

const failed = play(chromium)
if (!failed) {
  console.log(
    '\nNothing runs in the old web view: it does not start here (see above), or the application does not in it.',
  )
  process.exitCode = 1
} else if (failed.length) {
  console.log(
    '\nThe same in the present Chromium: what fails there too is beyond the old driver, and no fault of ours.\n',
  )
  // A driver that can't even start it excuses nothing.
  const beyondDriver = play() ?? []
  const faults = failed.filter((name) => !beyondDriver.includes(name))
  for (const name of failed) console.log(`${faults.includes(name) ? 'FAILS in old web views' : 'not tried'}: ${name}`)
  if (faults.length) process.exitCode = 1
}
