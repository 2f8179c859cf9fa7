import { type DependencyList, useEffect, useMemo, useState } from 'react'
import type { Observable } from 'rxjs'
import { logObserveError } from '../database/queries/observeError'
import { createLogger } from '../log/logger'

const log = createLogger('LocalData')

export interface Observed<Value> {
  /** Until the stream has told one: the last value of the stream before, at first the initial value. */
  readonly value: Value
  readonly loading: boolean
  readonly error: unknown
  /** Begins with a new stream, as after a failure. */
  readonly retry: () => void
}

/** Follows the stream that is created from the inputs, and another one as soon as they change. */
export function useObservable<Value>(
  create: () => Observable<Value>,
  inputs: DependencyList,
  initialValue: Value,
): Observed<Value> {
  const [attempt, setAttempt] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the caller names what the stream depends on
  const stream = useMemo(create, [attempt, ...inputs])
  const [told, setTold] = useState<Told<Value>>({ value: initialValue })
  useEffect(() => {
    const subscription = stream.subscribe({
      next: (value) => setTold({ stream, value }),
      // Many screens only show less then: the run log alone tells why.
      error: (thrown: unknown) => {
        const error = logObserveError(log, 'A live read failed', thrown)
        setTold(({ value }) => ({ stream, value, error }))
      },
    })
    return () => subscription.unsubscribe()
  }, [stream])
  const isCurrent = told.stream === stream
  return {
    value: told.value,
    loading: !isCurrent,
    error: isCurrent ? told.error : undefined,
    retry: () => setAttempt(attempt + 1),
  }
}

interface Told<Value> {
  readonly stream?: Observable<Value>
  readonly value: Value
  readonly error?: unknown
}
