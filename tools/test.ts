import { bundle } from './bundles'
import { ensureBrowser } from './findBrowser'
import { runProgram } from './runProgram'
import { checkFormatAndLint, checkTypes, step } from './steps'

console.log('Checking the code, testing it in Node, building it, testing it in a browser …')

const [hasWebBundle, ...others] = await Promise.all([
  step('web bundle', () => bundle({ platform: 'web' })),
  step('Android bundle', () => bundle({ platform: 'android' })).then(
    (isBuilt) => isBuilt && step('a day on a phone', testOnPhone),
  ),
  step('format and lint', checkFormatAndLint),
  step('types', checkTypes),
  step('tests in Node', testInNode),
])
const passed = [...others, hasWebBundle && (await step('tests in a browser', testInBrowser))]
process.exitCode = passed.includes(false) ? 1 : 0

async function testInNode(): Promise<void> {
  showSummary(await runProgram('vitest', ['run', '--reporter=dot', '--project=!phone']))
}

async function testOnPhone(): Promise<void> {
  showSummary(await runProgram('vitest', ['run', '--reporter=dot', '--project=phone']))
}

async function testInBrowser(): Promise<void> {
  await ensureBrowser()
  showSummary(await runProgram('playwright', ['test', '--reporter=dot']))
}

/** Both programs close with lines such as "12 passed"; a failed run is shown whole. */
function showSummary(output: string): void {
  const lines = output.split('\n').filter((line) => /\d+ (passed|failed|skipped|flaky)/.test(line))
  console.log(lines.join('\n'))
}
