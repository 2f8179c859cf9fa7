import type { ScreenAgentScreenId } from '@corvane/shared/ai'
import { ScreenAgentHost } from '../../../agent/host/ScreenAgentHost'
import { useScreenAgentEnabled } from '../../../agent/host/useScreenAgentEnabled'
import { screenAgentDocumentResourceKey } from '../../../agent/run/conversationKeys'
import type { SnapshotBundle } from '../../../agent/snapshot/bundle'
import { useAttributeActions } from '../../../cart/ui/attributes/useAttributeActions'
import type { InlineEditController } from '../../../cart/ui/edit/inlineEdits'
import { useDatabase } from '../../../database/DatabaseProvider'
import { usePermissionCheck } from '../../../services/rights/rights'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { useSessionShop } from '../../data/useSessionShop'
import type { ListAgentScreen } from './listPorts'

export interface ListAgentProps
  extends Pick<ListAgentScreen, 'scrollToNewItem' | 'onOpenSelection'> {
  readonly controller: InlineEditController
  /** The document is being written, or has been. */
  readonly busy: boolean
}

/** The assistant of a screen with lists of goods. */
export function ListAgentHost({
  screenId,
  describe,
  controller,
  busy,
  ...screen
}: ListAgentProps & {
  readonly screenId: ScreenAgentScreenId
  readonly describe: (screen: ListAgentScreen) => SnapshotBundle
}) {
  const database = useDatabase()
  const shop = useSessionShop()
  const { checkPermission } = usePermissionCheck()
  const { onCreateAttributes } = useAttributeActions()
  const enabled = useScreenAgentEnabled(!busy)
  const latest = useLatestRef({ checkPermission, busy, describe })
  return (
    <ScreenAgentHost
      screenId={screenId}
      resourceKey={screenAgentDocumentResourceKey(shop)}
      enabled={enabled}
      beforeTranscript={controller.finalizeAllEditors}
      getSnapshot={() =>
        latest.current.describe({
          ...screen,
          ...shop,
          database,
          onCreateAttributes,
          canEdit: !latest.current.busy,
          // Rights may go while the agent thinks.
          checkPermission: (key) => latest.current.checkPermission(key),
        })
      }
    />
  )
}
