import { ScreenAgentHost } from '../../../agent/host/ScreenAgentHost'
import { useScreenAgentEnabled } from '../../../agent/host/useScreenAgentEnabled'
import { screenAgentDocumentResourceKey } from '../../../agent/run/conversationKeys'
import { useAttributeActions } from '../../../cart/ui/attributes/useAttributeActions'
import { useProductCategories } from '../../../documents/data/products/useProductCategories'
import { useSessionShop } from '../../../documents/data/useSessionShop'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { buildProductDraftSnapshot, type ProductDraftAgentPorts } from './draftSnapshot'

export interface ProductDraftAgentProps
  extends Omit<ProductDraftAgentPorts, 'categories' | 'onCreateAttributes'> {
  readonly productBusinessId: string
  readonly beforeTranscript: () => void
}

/** Fills in a new product from a sentence, and saves it onto its document when told to. */
export function ProductDraftAgent({
  productBusinessId,
  beforeTranscript,
  ...form
}: ProductDraftAgentProps) {
  const shop = useSessionShop()
  const { categories } = useProductCategories()
  const { onCreateAttributes } = useAttributeActions()
  const ports = useLatestRef({ ...form, categories, onCreateAttributes })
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
