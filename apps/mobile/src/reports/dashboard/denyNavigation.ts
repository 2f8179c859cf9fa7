import type { Logger } from '../../log/logger'
import { showAlert } from '../../platform/alert'

/** Tells the user why nothing opens, and the run log what was looked for. */
export function alertAndDenyNavigation(
  logger: Logger,
  userMessage: string,
  logMessage: string,
  context: Readonly<Record<string, unknown>>,
): false {
  logger.warn(logMessage, context)
  void showAlert({ title: '提示', message: userMessage })
  return false
}
