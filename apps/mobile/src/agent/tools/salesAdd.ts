/** Adds to a sale what somebody says: more of a line, a product of the catalogue, or a new one. */

import type { AddSalesProductParams } from '@corvane/shared/ai'
import {
  resolveExistingSalesProductIntent,
  salesProductIntentIdentity,
} from '@corvane/shared/recognition'
import type { CartItem } from '../../cart/line'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { holdsSeveral } from './addToCart'
import { findLineToTopUp } from './lineToTopUp'
import type { ToolCommandOutcome } from './outcomes'
import { toProductDecisionCandidate } from './productCandidate'
import { type ProductExecution, type ProductSelection, refuse } from './results'
import type { SalesCustomerPort } from './salesCustomer'
import { matchSpokenProduct } from './spokenMatch'

/**
 * `searchCustomers` is here because a new product's name is first checked for a customer at its
 * start.
 */
export interface SalesAddPorts extends Pick<SalesCustomerPort, 'searchCustomers'> {
  readonly canCreateProduct: boolean
  readonly searchProducts: (identity: string) => Promise<readonly SearchProduct[]>
  readonly loadProduct: (productBusinessId: string) => Promise<SearchProduct | undefined>
  readonly addExistingProduct: (
    product: SearchProduct,
    intent: AddSalesProductParams,
    execution: ProductExecution,
  ) => Promise<ToolCommandOutcome>
  readonly addNewDraft: (
    intent: AddSalesProductParams,
    execution: ProductExecution,
  ) => Promise<ToolCommandOutcome>
}

/**
 * Tries in order a line that is already in the sale, the product the user chose, then a match
 * among what the search finds. Without an execution it runs as if nothing could stop it. After its
 * own waits for the product and customer searches it asks `canCommit` before it adds anything.
 */
export async function addSalesProductCommand(
  ports: SalesAddPorts,
  intent: AddSalesProductParams,
  execution: ProductExecution = { canCommit: () => true },
): Promise<ToolCommandOutcome> {
  const { selection } = execution
  const chosen = selection?.product
  // Both the spoken wish and the user's choice of "new" count; either one skips the lines of the
  // sale and any existing product that was chosen.
  const forceNew = intent.forceNew === true || chosen?.kind === 'new'
  const identity = salesProductIntentIdentity(intent)
  if (!forceNew) {
    const named = findLineToTopUp(getCartSceneItems('sales'), 'sales', intent, selection)
    // Without a `line`, the answer is already an outcome and goes back as it is.
    if (named) return 'line' in named ? attach(ports, named.line, intent, execution) : named
  }
  // Comes after the lines, because a line that is found needs no identity; the search can't do
  // without one.
  if (!identity) return refuse('product_identity_required')
  const found = await ports.searchProducts(identity)
  if (!execution.canCommit()) return refuse('stale_snapshot')
  // The choice is looked up in a fresh search, not taken from what was offered before. If its id
  // is gone, the choice is refused and nothing else is matched in its place.
  if (!forceNew && chosen?.kind === 'existing') {
    const product = found.find(({ productBusinessId }) => productBusinessId === chosen.id)
    return product
      ? addExisting(ports, product, intent, execution)
      : refuse('sales_product_candidate_stale')
  }
  const match = matchSpokenProduct('sales', identity, found, { forceNew })
  switch (match.kind) {
    case 'offSale':
      return refuse(`product_off_sale:${match.product.productCode}`)
    case 'duplicate':
      return refuse(`duplicate_product_code:${match.product.productCode}`)
    case 'existing': {
      const product = { kind: 'existing', id: match.product.productBusinessId } as const
      // The product that matched is written into the selection as if the user had chosen it, while
      // the line and the colours and sizes chosen before stay.
      return addExisting(ports, match.product, intent, {
        ...execution,
        selection: { ...selection, product },
      })
    }
    case 'new': {
      // A unit that holds several pieces needs a ratio, which a product that doesn't exist yet
      // can't supply.
      if (holdsSeveral(intent.unit)) return refuse('pack_ratio_missing')
      // Skipped when a new product was asked for explicitly: the name is then taken at its word,
      // even if it begins like a customer's.
      const buyer = forceNew ? undefined : await findNameAhead(ports, intent)
      if (buyer) return refuse(`${buyer}是客户，请先说“客户${buyer}”，再说商品`)
      // The name check may have waited for several searches, so the earlier answer of `canCommit`
      // no longer counts.
      if (!execution.canCommit()) return refuse('stale_snapshot')
      // The draft keeps the colours and sizes chosen so far, but not a line: it is to become one
      // of its own.
      return ports.canCreateProduct
        ? ports.addNewDraft(intent, {
            canCommit: execution.canCommit,
            selection: {
              matrixSelections: selection?.matrixSelections,
              product: { kind: 'new' },
            },
          })
        : refuse('add_product_no_create_permission')
    }
    case 'choose': {
      const lines = getCartSceneItems('sales')
      const candidates = match.candidates.map((product) =>
        toProductDecisionCandidate(product, lines),
      )
      const canCreate = ports.canCreateProduct
      return { ok: false, decision: { kind: 'product', identity, candidates, canCreate } }
    }
  }
}

/**
 * Counted in UTF-16 units, as `slice` does; a Chinese character in common use is one.
 */
const LONGEST_NAME = 6

/** "王五外套两件" is no new product called 王五外套. */
async function findNameAhead(
  { searchCustomers }: SalesAddPorts,
  { productCode, productName = '' }: AddSalesProductParams,
): Promise<string | undefined> {
  // With a code the goods are certain, so no customer is looked for in the name.
  if (productCode) return undefined
  // Goes from the longest beginning to the shortest, one search after another. For 王五外套 it tries
  // 王五外套, 王五外 and 王五, and stops at the first that is a customer's whole name. A single character
  // is never tried, and an empty name makes no search.
  for (let length = Math.min(LONGEST_NAME, productName.length); length > 1; length -= 1) {
    const name = productName.slice(0, length)
    const customers = await searchCustomers({ name })
    // The search may also find similar names; just an exact one counts, or 王五外 would already hit a
    // customer 王五.
    if (customers.some((customer) => customer.name === name)) return name
  }
  return undefined
}

/**
 * Tops up a line: the product is loaded by the line's own id, and both product and line are fixed
 * in the selection, so that the port is told which of several lines is meant.
 */
async function attach(
  ports: SalesAddPorts,
  { id, productBusinessId, isNewProductDraft }: CartItem,
  intent: AddSalesProductParams,
  execution: ProductExecution,
): Promise<ToolCommandOutcome> {
  // A draft is refused before loading, as what follows needs a product that can be loaded.
  if (isNewProductDraft === true) return refuse('attach_line_draft')
  const product = await ports.loadProduct(productBusinessId)
  if (!product) return refuse('resolved_product_not_found')
  const selection: ProductSelection = {
    ...execution.selection,
    product: { kind: 'existing', id: productBusinessId },
    line: { id },
  }
  return addExisting(ports, product, intent, { ...execution, selection })
}

async function addExisting(
  ports: SalesAddPorts,
  product: SearchProduct,
  intent: AddSalesProductParams,
  execution: ProductExecution,
): Promise<ToolCommandOutcome> {
  // The intent is first fitted to how the product keeps its specs. The port gets the fitted
  // intent, not the spoken one; a failure goes back as it is.
  const sale = resolveExistingSalesProductIntent(intent, product.specMode)
  return sale.ok ? ports.addExistingProduct(product, sale.intent, execution) : sale
}
