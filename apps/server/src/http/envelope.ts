import { type apiErrorSchema, ERROR_MESSAGES, type ErrorCode } from '@corvane/shared/records'
import type { z } from 'zod'

export function success<Data>(data: Data) {
  return { success: true, data } as const
}

/** The message is shown to the user as it is. */
export function failure(
  code: ErrorCode,
  message = ERROR_MESSAGES[code],
): z.infer<typeof apiErrorSchema> {
  return { success: false, message, code }
}
