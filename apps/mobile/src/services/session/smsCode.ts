/*
 * Asks the server for an SMS code and turns a failure into the same shape as an answer, so callers
 * look at the result and need no catch.
 */
import { createLogger } from '../../log/logger'
import { refusalOf } from './serverRefusal'
import type { SessionNeeds } from './sessionNeeds'

export interface SentSmsCode {
  readonly success: boolean
  readonly message?: string | undefined
  readonly code?: string | undefined
}

const logger = createLogger('useAuthActions')

/** Never fails: the screen shows the message beside the field. */
export async function sendSmsCode(
  { api }: SessionNeeds,
  phone: string,
  purpose: 'login' | 'register',
): Promise<SentSmsCode> {
  try {
    return await api.sendSmsCode(phone, purpose)
  } catch (error) {
    logger.error('Send SMS code failed', error)
    const refusal = refusalOf(error)
    const message = refusal?.message ?? '验证码发送失败，请稍后重试'
    // The code stays undefined when the error was no refusal by the server.
    return { success: false, message, code: refusal?.code }
  }
}
