/*
 * Runs both checks side by side; the exit code is 1 if either fails.
 */
import { checkFormatAndLint, checkTypes, step } from './steps'

const passed = await Promise.all([
  step('format and lint', checkFormatAndLint),
  step('types', checkTypes),
])
process.exitCode = passed.includes(false) ? 1 : 0
