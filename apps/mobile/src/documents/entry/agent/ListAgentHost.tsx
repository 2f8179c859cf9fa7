/*
 * Joins a screen with lists of goods to the assistant's host. It gathers the shop, the key of the
 * document and whether the assistant is enabled, and builds a snapshot through the screen's own
 * `describe` whenever the host asks for one. Rights, the busy state and `describe` are read
 * through a ref at that moment, while the shop and the remaining props come from the render.
 */
import { type ScreenAgentScreenId, screenAgentCollections } from '@corvane/shared/ai'
import { ScreenAgentHost } from '../../../agent/host/ScreenAgentHost'
import { useScreenAgentEnabled } from '../../../agent/host/useScreenAgentEnabled'
import { screenAgentDocumentResourceKey } from '../../../agent/run/conversationKeys'
import type { SnapshotBundle } from '../../../agent/snapshot/bundle'
import type { InlineEditController } from '../../../cart/ui/edit/inlineEdits'
import { usePermissionCheck } from '../../../services/rights/rights'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import type { ListAgentScreen } from './listPorts'
import { useAgentShop } from './useAgentShop'
import { useDocumentKey } from './useDocumentKey'

export interface ListAgentProps extends Pick<ListAgentScreen, 'onOpenSelection'> {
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
  const shop = useAgentShop()
  // A screen without collections gets an empty list, not undefined.
  const documentKey = useDocumentKey(screenAgentCollections(screenId) ?? [])
  const { checkPermission } = usePermissionCheck()
  const enabled = useScreenAgentEnabled(!busy)
  // A snapshot callback may be called after later renders; without the ref it would answer with
  // the rights and busy state of its own render.
  const latest = useLatestRef({ checkPermission, busy, describe })
  return (
    <ScreenAgentHost
      screenId={screenId}
      resourceKey={screenAgentDocumentResourceKey({ ...shop, documentKey })}
      enabled={enabled}
      beforeTranscript={controller.finalizeAllEditors}
      getSnapshot={() =>
        latest.current.describe({
          ...screen,
          ...shop,
          canEdit: !latest.current.busy,
          // Rights may go while the agent thinks.
          checkPermission: (key) => latest.current.checkPermission(key),
        })
      }
    />
  )
}
