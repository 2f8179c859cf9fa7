import { type AuthEvent, authEvents } from './authEvents'
import { abortActiveAuthRequests } from './authRequests'
import { secureStorage } from './credentials'
import { bumpAuthSessionGeneration } from './generation'

interface InvalidateOptions {
  readonly emitEvent?: Exclude<AuthEvent, 'invitationsChanged'> | undefined
}

let isInvalidating = false

/** Ends the session on this device: late answers count no more, and the next start asks to sign in. */
export async function invalidateAuthSession(
  reason?: string,
  { emitEvent }: InvalidateOptions = {},
): Promise<void> {
  if (isInvalidating) return
  isInvalidating = true
  try {
    bumpAuthSessionGeneration()
    abortActiveAuthRequests(reason)
    await secureStorage.clearAll()
    // Still marked: a listener that signs out calls this again, and there is nothing left to end.
    if (emitEvent) authEvents.emit(emitEvent)
  } finally {
    isInvalidating = false
  }
}
