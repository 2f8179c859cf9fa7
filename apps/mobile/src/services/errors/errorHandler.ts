import { createLogger } from '../../log/logger'
import { showAlert } from '../../platform/alert'
import {
  normalizeUserErrorMessage,
  type UserErrorMessage,
  type UserErrorOptions,
} from './userErrorMessage'

export interface PresentOptions extends UserErrorOptions {
  /** What failed, for the log. */
  readonly context?: string | undefined
  readonly silent?: boolean | undefined
}

const logger = createLogger('ErrorHandler')

/** Every failure that a screen can't settle by itself: logged, and told to the user once. Nothing here throws. */
export const ErrorHandler = {
  present,
  handle: (error: unknown, context?: string) => present(error, { context }),
  handleWithTitle: (error: unknown, title: string, context?: string) =>
    present(error, { title, context }),
  handleSilent: (error: unknown, context?: string) => present(error, { context, silent: true }),
  presentSceneError: (error: unknown, title: string, fallback: string) =>
    present(error, { title, fallback }),
}

function present(value: unknown, { context, silent, ...wording }: PresentOptions = {}): void {
  logger.error(context ?? wording.title ?? 'Unexpected failure', value)
  if (!silent && !isCancelledRequest(value)) tellOnce(normalizeUserErrorMessage(value, wording))
}

/** The user, or the screen that was left, has given the request up. */
function isCancelledRequest(value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return false
  const hasCode = 'code' in value && value.code === 'ERR_CANCELED'
  return hasCode || ('name' in value && value.name === 'CanceledError')
}

const unread = new Set<string>()

/** Ten loads that fail on one lost network are one message. */
function tellOnce(alert: UserErrorMessage): void {
  const key = JSON.stringify(alert)
  if (unread.has(key)) return
  unread.add(key)
  void showAlert(alert).then(() => unread.delete(key))
}
