/** How the network tells the session what the server has said about it. */

import { createLogger } from '../../log/logger'

interface AuthEvents {
  /** The server no longer accepts the token. */
  readonly sessionExpired: []
  /** The account was disabled or deleted; what it left on this device is gone. */
  readonly accessRevoked: []
  readonly invitationsChanged: [pendingCount: number]
}

export type AuthEvent = keyof AuthEvents
type Handler<Event extends AuthEvent> = (...payload: AuthEvents[Event]) => void

const logger = createLogger('AuthEvents')

const handlers: { readonly [Event in AuthEvent]: Set<Handler<Event>> } = {
  sessionExpired: new Set(),
  accessRevoked: new Set(),
  invitationsChanged: new Set(),
}

export const authEvents = {
  /** The answer unsubscribes, and tells whether the handler was still there. */
  on<Event extends AuthEvent>(event: Event, handler: Handler<Event>): () => boolean {
    const listening: Set<Handler<Event>> = handlers[event]
    listening.add(handler)
    return () => listening.delete(handler)
  },

  emit<Event extends AuthEvent>(event: Event, ...payload: AuthEvents[Event]): void {
    const listening: Set<Handler<Event>> = handlers[event]
    for (const handler of [...listening]) {
      try {
        handler(...payload)
      } catch (error) {
        logger.error(`A handler of ${event} failed`, error)
      }
    }
  },
}
