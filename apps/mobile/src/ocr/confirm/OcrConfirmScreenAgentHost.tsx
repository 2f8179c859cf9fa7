/*
 * Wires the screen agent to the slip confirmation screen: the rows, the actions and the purchase
 * price permission are gathered in a ref, and a snapshot is built from them whenever the host asks
 * for one.
 */
import { generateId } from '@corvane/shared/catalog'
import { useState } from 'react'
import { ScreenAgentHost } from '../../agent/host/ScreenAgentHost'
import { useScreenAgentEnabled } from '../../agent/host/useScreenAgentEnabled'
import { screenAgentDocumentResourceKey } from '../../agent/run/conversationKeys'
import { usePermission } from '../../services/rights/rights'
import { useSessionShop } from '../../services/session/useSessionShop'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { buildOcrConfirmSnapshot, type OcrConfirmSnapshotPorts } from './agentSnapshot'

export interface OcrConfirmScreenAgentHostProps
  extends Omit<OcrConfirmSnapshotPorts, 'canViewCosts'> {
  readonly supplierId: string
}

/** Lets the user say what the rows of a slip are. Each slip has a talk of its own. */
export function OcrConfirmScreenAgentHost({ supplierId, ...slip }: OcrConfirmScreenAgentHostProps) {
  const shop = useSessionShop()
  const canViewCosts = usePermission('sensitive.price.purchase')
  // The generator itself is handed over, so React calls it once on mounting and later renders keep
  // the same key.
  const [documentKey] = useState(generateId)
  // getSnapshot reads this ref when it is called, so it isn't tied to the props of the render that
  // created it.
  const latest = useLatestRef({ ...slip, canViewCosts })
  return (
    <ScreenAgentHost
      screenId="purchaseOcr"
      resourceKey={screenAgentDocumentResourceKey({ ...shop, documentKey })}
      enabled={useScreenAgentEnabled(supplierId !== '')}
      getSnapshot={() => buildOcrConfirmSnapshot(latest.current)}
    />
  )
}
