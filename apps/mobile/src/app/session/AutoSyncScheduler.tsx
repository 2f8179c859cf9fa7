import { RequestReporter } from '../../documents/entry/sales/RequestReporter'
import { useAppSession } from '../../services/session/useAppSession'
import { AutoSyncTrigger } from '../sync/AutoSyncTrigger'
import { SessionHeartbeat } from './SessionHeartbeat'

/** What runs by itself while somebody is signed in. The next user gets a heartbeat of their own. */
export function AutoSyncScheduler() {
  const { userId } = useAppSession()
  if (!userId) return null
  return (
    <>
      <AutoSyncTrigger />
      <SessionHeartbeat key={userId} />
      <RequestReporter />
    </>
  )
}
