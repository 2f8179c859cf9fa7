import { ScreenAgentHost } from '../../../agent/host/ScreenAgentHost'
import { useScreenAgentEnabled } from '../../../agent/host/useScreenAgentEnabled'
import { screenAgentDocumentResourceKey } from '../../../agent/run/conversationKeys'
import { useAttributeActions } from '../../../cart/ui/attributes/useAttributeActions'
import { useProductCategories } from '../../../screenData/products/useProductCategories'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { useHangtagCaptureEnabled } from '../../../services/settings/switches'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { getBarcodeScanner } from '../barcodeScanner'
import { canReadHangtags, captureHangtagCode } from '../hangtagCode'
import { buildProductDraftSnapshot, type ProductDraftAgentPorts } from './draftSnapshot'

export interface ProductDraftScreenAgentHostProps
  extends Omit<
    ProductDraftAgentPorts,
    'categories' | 'onCreateAttributes' | 'scanBarcode' | 'captureCode'
  > {
  readonly productBusinessId: string
  readonly beforeTranscript: () => void
}

/** Fills in a new product from a sentence, and saves it onto its document when told to. */
export function ProductDraftScreenAgentHost({
  productBusinessId,
  beforeTranscript,
  ...form
}: ProductDraftScreenAgentHostProps) {
  const shop = useSessionShop()
  const { categories } = useProductCategories()
  const { onCreateAttributes } = useAttributeActions()
  const readsHangtags = useHangtagCaptureEnabled() && canReadHangtags()
  const ports = useLatestRef({
    ...form,
    categories,
    onCreateAttributes,
    scanBarcode: getBarcodeScanner(),
    captureCode: readsHangtags ? captureHangtagCode : undefined,
  })
  return (
    <ScreenAgentHost
      screenId={form.screenId}
      face="说话"
      resourceKey={screenAgentDocumentResourceKey({ ...shop, documentKey: productBusinessId })}
      enabled={useScreenAgentEnabled()}
      getSnapshot={() => buildProductDraftSnapshot(ports.current)}
      beforeTranscript={beforeTranscript}
    />
  )
}
