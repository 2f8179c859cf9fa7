/** What a failed call about an order request means for the checkout that made it. */

import { CUSTOMER_ORDER_ERROR_CODES as CODES } from './orderRequests'

export interface CustomerOrderApiError {
  /** HTTP status; none when the server wasn't reached. */
  readonly status?: number | undefined
  readonly code?: string | undefined
  readonly message?: string | undefined
}

export function parseCustomerOrderApiError(failure: unknown): CustomerOrderApiError {
  if (typeof failure !== 'object' || failure === null) return {}
  const read = (key: string): unknown => Reflect.get(failure, key)
  const [status, code, message] = [read('status'), read('code'), read('message')]
  return {
    status: typeof status === 'number' ? status : undefined,
    code: typeof code === 'string' ? code : undefined,
    message: typeof message === 'string' ? message : undefined,
  }
}

export function isCustomerOrderAlreadyCompletedError(error: CustomerOrderApiError): boolean {
  if (error.code === CODES.ALREADY_COMPLETED) return true
  return error.status === 404 && /已处理|不存在/.test(error.message ?? '')
}

/** The device no longer holds the request: it must not check it out. */
export function isCustomerOrderClaimInvalidForCheckout(error: CustomerOrderApiError): boolean {
  return (
    error.code === CODES.NOT_CLAIMED || error.code === CODES.ALREADY_CLAIMED || error.status === 404
  )
}

export function parseCustomerOrderCompleteResult(answer: CustomerOrderApiError): {
  readonly outcome: 'completed' | 'retry' | 'failed'
} {
  const { status } = answer
  if (status === 200 || isCustomerOrderAlreadyCompletedError(answer)) {
    return { outcome: 'completed' }
  }
  if (!status || (status >= 500 && status <= 599)) return { outcome: 'retry' }
  return { outcome: 'failed' }
}
