export interface UncaughtFailures {
  readonly onError: (error: unknown) => void
  /** A promise failed, and nobody had waited for it. */
  readonly onRejection: (reason: unknown) => void
}

/** Hears from now on of what nobody has caught. The system deals with it as before. */
export function watchUncaughtFailures({ onError, onRejection }: UncaughtFailures): void {
  const handle = ErrorUtils.getGlobalHandler()
  ErrorUtils.setGlobalHandler((error: unknown, isFatal?: boolean) => {
    onError(error)
    handle(error, isFatal)
  })
  // While developing, they are shown on the screen, by the only one who can listen.
  if (process.env.NODE_ENV !== 'production' || !HermesInternal) return
  const track = Reflect.get(HermesInternal, 'enablePromiseRejectionTracker')
  const onUnhandled = (_id: number, reason: unknown) => onRejection(reason)
  if (typeof track === 'function') track({ allRejections: true, onUnhandled })
}
