/** The codes of this server's own refusals, out of those that the devices know. */
export type FailureCode =
  'INVALID_PARAMETER' | 'NOT_FOUND' | 'INTERNAL_ERROR' | 'SERVICE_UNAVAILABLE'

export interface Success<Data> {
  readonly success: true
  readonly data: Data
}

export interface Failure {
  readonly success: false
  /** Shown to the user as it is. */
  readonly message: string
  readonly code: FailureCode
}

export function success<Data>(data: Data): Success<Data> {
  return { success: true, data }
}

export function failure(code: FailureCode, message: string): Failure {
  return { success: false, message, code }
}
