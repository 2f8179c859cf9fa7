/*
 * Ties one conversation session to the database, tenant and user, loads it on mount and stops it
 * on cleanup. The component renders again when the session reports a new state or failure.
 */
import { generateId } from '@corvane/shared/catalog'
import { useEffect, useMemo, useSyncExternalStore } from 'react'
import { askAssistant } from '../agent/run/askAssistant'
import { useDatabase } from '../database/DatabaseProvider'
import { normalizeUserErrorMessage } from '../services/errors/userErrorMessage'
import { useAppSession } from '../services/session/useAppSession'
import { createConversationStorage } from './conversationStorage'
import { createAnalyticsSession } from './session'

/** The user's conversation, for as long as the screen is open. */
export function useAnalyticsSession() {
  const database = useDatabase()
  const { tenantId, userId } = useAppSession()
  // A new session here restarts the effect below, so it is made anew just when one of the three
  // dependencies changes.
  const session = useMemo(
    () =>
      createAnalyticsSession({
        storage: createConversationStorage(database, { tenantId, userId }),
        askAssistant,
        newId: generateId,
        now: Date.now,
        describeError: (error) => normalizeUserErrorMessage(error).message,
      }),
    [database, tenantId, userId],
  )
  useEffect(() => {
    void session.load()
    // The method is handed over unbound, as are those below, so none may rely on this.
    return session.stop
  }, [session])
  const state = useSyncExternalStore(session.subscribe, session.getState)
  const failure = useSyncExternalStore(session.subscribe, session.getFailure)
  return { session, state, failure }
}
