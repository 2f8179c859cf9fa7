/*
 * Runs Playwright's tests and passes on the arguments of the command line.
 */
import { showProgram } from './runProgram'

await showProgram('playwright', ['test', ...process.argv.slice(2)])
