import { normalizeError } from '../normalizeError'

export { normalizeError as toObserveError }

/** For the error branch of a live stream: logs what was thrown and hands it on as an error. */
export function logObserveError(
  log: Pick<Console, 'error'>,
  message: string,
  thrown: unknown,
): Error {
  const error = normalizeError(thrown)
  log.error(message, error)
  return error
}
