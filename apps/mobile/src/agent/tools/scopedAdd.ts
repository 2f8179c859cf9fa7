/** Adds to a list what somebody says. Only goods that the catalogue has: a return or a count creates none. */

import {
  type AddExistingProductParams,
  resolveUnresolvedSpecDefault,
  type ScreenAgentCollectionRef,
} from '@corvane/shared/ai'
import type { CartAddOptions } from '../../cart/adding/request'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { addSpokenProductToCart } from './addToCart'
import { resolveCartLineByRef } from './cartLines'
import { countSpokenProduct } from './countGoods'
import type { ToolCommandOutcome, ToolRefusal } from './outcomes'
import { toProductDecisionCandidate } from './productCandidate'
import type { SpokenProducts } from './productSearch'
import { type ProductExecution, refuse } from './results'
import { matchSpokenProduct } from './spokenMatch'

/**
 * Adds to the product search what the document itself contributes to a line; a document that has
 * nothing to contribute leaves it out.
 */
export interface ScopedAddPorts extends SpokenProducts {
  /** What the document knows of the goods, as who supplies them. A text says why it takes none yet. */
  readonly readAddOptions?: (() => CartAddOptions | string) | undefined
}

/**
 * Settles which product is meant, writes it into the selection as if it had been chosen, and then
 * counts it or adds it to the list, depending on the scene.
 */
export async function addExistingProductCommand(
  ports: ScopedAddPorts,
  scene: ScreenAgentCollectionRef,
  params: AddExistingProductParams,
  execution: ProductExecution = { canCommit: () => true },
): Promise<ToolCommandOutcome> {
  // Read before the search, so a document that takes no goods yet refuses at once, with its text
  // as the error.
  const options = ports.readAddOptions?.()
  if (typeof options === 'string') return refuse(options)
  const found = await findProduct(ports, scene, params, execution)
  // Refusals and questions both carry `ok`; a product that was found doesn't.
  if ('ok' in found) return found
  // Covers the wait of `findProduct`, above all the path by line, which doesn't ask again after
  // loading.
  if (!execution.canCommit()) return refuse('stale_snapshot')
  const { product, lineRef } = found
  const { selection } = execution
  // Earlier choices such as colours and sizes stay. The line is set only if the parameters named
  // one; otherwise a line from the earlier selection remains.
  const chosen: ProductExecution = {
    ...execution,
    selection: {
      ...selection,
      product: { kind: 'existing', id: product.productBusinessId },
      ...(lineRef !== undefined && { line: { id: lineRef } }),
    },
  }
  // Where a missing spec falls back to the book, the goods are counted rather than added, and the
  // options of the document aren't used.
  if (resolveUnresolvedSpecDefault(scene) === 'book') {
    return countSpokenProduct(product, params, chosen)
  }
  return addSpokenProductToCart(product, params, chosen, { scene, options })
}

type Finding =
  { readonly product: SearchProduct; readonly lineRef?: string | undefined } | ToolRefusal

/**
 * Takes the most definite hint first: a line, then the product the user chose, then a match by
 * code or name.
 */
async function findProduct(
  { searchProducts, loadProduct }: ScopedAddPorts,
  scene: ScreenAgentCollectionRef,
  params: AddExistingProductParams,
  { canCommit, selection }: ProductExecution,
): Promise<Finding> {
  const lines = getCartSceneItems(scene)
  const { lineRef, productCode, productName = '' } = params
  // A line settles the product without a search, and even a product chosen earlier isn't looked
  // at. The product comes from the line, so a code or name said along with it plays no part.
  if (lineRef !== undefined) {
    const line = resolveCartLineByRef(lines, lineRef)
    if (!line) return refuse('stale_lineRef')
    const product = await loadProduct(line.productBusinessId)
    return product ? { product, lineRef } : refuse('resolved_product_not_found')
  }
  // A code goes before a name. If both were said, the name isn't searched.
  const identity = productCode ?? productName
  const found = await searchProducts(identity)
  if (!canCommit()) return refuse('stale_snapshot')
  const chosen = selection?.product
  // As in a sale, the choice must turn up in the new search; otherwise it is refused.
  if (chosen?.kind === 'existing') {
    const product = found.find(({ productBusinessId }) => productBusinessId === chosen.id)
    return product ? { product } : refuse('sales_product_candidate_stale')
  }
  const match = matchSpokenProduct(scene, identity, found)
  if (match.kind === 'existing') return { product: match.product }
  if (match.kind === 'offSale') return refuse(`product_off_sale:${match.product.productCode}`)
  // Everything that is neither one product nor a choice ends here, `new` included: where a sale
  // would open a draft, these lists report that nothing was found.
  if (match.kind !== 'choose') return refuse(`product_not_found:${identity}`)
  // The lines go along so that the candidates can be described against what the list already
  // holds.
  const candidates = match.candidates.map((product) => toProductDecisionCandidate(product, lines))
  return { ok: false, decision: { kind: 'product', identity, candidates, canCreate: false } }
}
