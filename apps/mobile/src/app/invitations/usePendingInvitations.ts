import type { Invitation } from '@corvane/shared/records'
import { useCallback, useEffect, useRef, useState } from 'react'
import { createLogger } from '../../log/logger'
import { authEvents } from '../../services/session/authEvents'
import { listInvitations } from './invitations'

const logger = createLogger('Invitations')

/** Asked for only when the server has counted others than before. */
export function usePendingInvitations() {
  const [invitations, setInvitations] = useState<readonly Invitation[]>([])
  const knownCount = useRef(0)

  useEffect(() => {
    const stop = authEvents.on('invitationsChanged', (count) => {
      if (count === knownCount.current) return
      knownCount.current = count
      if (count === 0) return setInvitations([])
      listInvitations().then(setInvitations, (error: unknown) => {
        logger.warn('The invitations could not be read', error)
        // The next count asks again.
        knownCount.current = 0
      })
    })
    return () => void stop()
  }, [])

  const remove = useCallback(
    (answered: Invitation) => setInvitations((open) => open.filter(({ id }) => id !== answered.id)),
    [],
  )
  return { invitations, remove, postpone: useCallback(() => setInvitations([]), []) }
}
