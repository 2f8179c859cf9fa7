import { rmSync } from 'node:fs'
import { bundle } from './bundles'
import { ensureBrowser } from './findBrowser'
import { runProgram } from './runProgram'
import { checkFormatAndLint, checkTypes, step } from './steps'
import { countTests } from './testCounts'

const REPORTS = '.cache/reports'
const NODE_REPORT = `${REPORTS}/node.json`
const BROWSER_REPORT = `${REPORTS}/browser.json`

console.log('Checking the code, testing it in Node, building it, testing it in a browser …')
rmSync(REPORTS, { recursive: true, force: true })

const [hasWebBundle, ...others] = await Promise.all([
  step('web bundle', () => bundle({ platform: 'web' })),
  step('Android bundle', () => bundle({ platform: 'android' })),
  step('format and lint', checkFormatAndLint),
  step('types', checkTypes),
  step('tests in Node', testInNode),
])
const passed = [...others, hasWebBundle && (await step('tests in a browser', testInBrowser))]
process.exitCode = passed.includes(false) ? 1 : 0
console.log(countTests(NODE_REPORT, BROWSER_REPORT))

function testInNode(): Promise<void> {
  const reporters = ['--reporter=dot', '--reporter=json', `--outputFile=${NODE_REPORT}`]
  return runProgram('vitest', ['run', ...reporters])
}

async function testInBrowser(): Promise<void> {
  await ensureBrowser()
  await runProgram('playwright', ['test', '--reporter=dot,json'], {
    env: { PLAYWRIGHT_JSON_OUTPUT_FILE: BROWSER_REPORT },
  })
}
