import { runProgram } from './runProgram'

/** Says in a line how the step went, and below it all that a failed one printed. */
export async function step(title: string, run: () => Promise<unknown>): Promise<boolean> {
  const start = performance.now()
  const took = () => `(${((performance.now() - start) / 1000).toFixed(1)} s)`
  try {
    await run()
    console.log(`✓ ${title} ${took()}`)
    return true
  } catch (error) {
    console.log(`✗ ${title} ${took()}\n\n${error instanceof Error ? error.message : error}\n`)
    return false
  }
}

export function checkFormatAndLint(): Promise<string> {
  return runProgram('biome', ['ci', '--error-on-warnings', '--colors=off'])
}

export function checkTypes(): Promise<string> {
  return runProgram('tsc', ['--build', 'shared', 'apps/server', 'apps/mobile', '.'])
}
