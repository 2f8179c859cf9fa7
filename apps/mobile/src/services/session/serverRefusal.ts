import { isApiClientError } from '../network/apiError'

export interface ServerRefusal {
  readonly status: number
  readonly code: string | undefined
  /** In the server's words, which are for users. */
  readonly message: string | undefined
}

/** Undefined when the server gave no answer. */
export function refusalOf(error: unknown): ServerRefusal | undefined {
  if (!isApiClientError(error) || error.status === undefined) return undefined
  const { status, code, responseBody } = error
  return { status, code, message: messageIn(responseBody) }
}

function messageIn(body: unknown): string | undefined {
  if (typeof body !== 'object' || body === null || !('message' in body)) return undefined
  return typeof body.message === 'string' && body.message ? body.message : undefined
}

/** The user has moved on: nobody waits for this answer any more. */
export function isRequestCancelled(error: unknown, signal: AbortSignal): boolean {
  return signal.aborted || (isApiClientError(error) && error.code === 'ERR_CANCELED')
}
