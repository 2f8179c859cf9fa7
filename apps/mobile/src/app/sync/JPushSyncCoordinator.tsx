import {
  describeJpushSyncHintDecision,
  encodeJpushUserAlias,
  type HintReceiver,
  parseJpushSyncHintPayload,
} from '@corvane/shared/sync'
import { useEffect, useState } from 'react'
import { createLogger } from '../../log/logger'
import { secureStorage } from '../../services/session/credentials'
import { useAppSession } from '../../services/session/useAppSession'
import { syncInBackground } from '../../services/sync/requests/syncInBackground'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { connectToHints } from './connectToHints'
import { createJPushClient } from './jpushClient'

const logger = createLogger('JPushSyncCoordinator')

/** Pulls as soon as the server says that a colleague has changed something, without waiting for the clock. */
export function JPushSyncCoordinator() {
  const { tenantId, userId } = useAppSession()
  const session = useLatestRef({ tenantId, userId })
  const [client] = useState(() =>
    createJPushClient({ connect: connectToHints, getToken: secureStorage.getToken }),
  )

  useEffect(
    () => client.addCustomMessageListener((message) => receive(message, session.current)),
    [client, session],
  )

  useEffect(() => {
    if (!userId) return
    const alias = encodeJpushUserAlias(userId)
    if (!alias) return logger.warn('skip alias bind: user id is not a UUID', { userId })
    logger.info('bound user alias', { alias })
    client.setAlias(alias)
    return () => {
      logger.info('cleared user alias', { alias })
      client.deleteAlias()
    }
  }, [client, userId])

  return null
}

function receive(message: unknown, session: HintReceiver): void {
  const hint = parseJpushSyncHintPayload(message)
  const decision = hint && describeJpushSyncHintDecision(hint, session)
  if (!decision) {
    logger.info('ignored custom message: unparseable')
  } else if (decision.accept) {
    logger.info('accepted sync hint, requesting peer_write', hint)
    syncInBackground('peer_write', logger)
  } else {
    logger.info('ignored sync hint', { reason: decision.reason, ...hint })
  }
}
