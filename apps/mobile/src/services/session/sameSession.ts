import { isAuthSessionGenerationCurrent } from './generation'

/** Another session has begun, or this one has ended, while an operation waited. */
export class SessionMovedOn extends Error {
  override readonly name = 'SessionMovedOn'
}

/**
 * Waits for a step on behalf of one session. An operation that waits for everything through it never goes on
 * with what belongs to a session of the past.
 */
export type InSession = <Result>(step: Promise<Result>) => Promise<Result>

export function inSession(generation: number): InSession {
  return async (step) => {
    const result = await step
    if (!isAuthSessionGenerationCurrent(generation)) throw new SessionMovedOn()
    return result
  }
}
