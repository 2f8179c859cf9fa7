/** Open carts hold products in memory and follow a merge too. The cart store registers itself here. */

import { createLogger } from '../../../log/logger'
import type { MergedBusinessIds } from './rewire'

export interface CartLineIds {
  readonly productBusinessId: string
  /** Missing when a line is sold by colour and size. */
  readonly skuBusinessId?: string | undefined
}

export interface OpenCarts {
  /**
   * Gives every line of every cart to `idsOf` and takes over the ids that it answers, all in one update of
   * the store. Undefined: the line stays as it is.
   */
  replaceLineIds(idsOf: (line: CartLineIds) => CartLineIds | undefined): void
}

const log = createLogger('ProductConflictCartRewire')
let openCarts: OpenCarts | undefined

export function registerOpenCarts(carts: OpenCarts | undefined): void {
  openCarts = carts
}

export function rewireCartBusinessIds({ products, skus }: MergedBusinessIds): void {
  if (products.size === 0 && skus.size === 0) return
  let changedLines = 0
  openCarts?.replaceLineIds((line) => {
    const productBusinessId = products.get(line.productBusinessId) ?? line.productBusinessId
    const skuBusinessId = skus.get(line.skuBusinessId ?? '') ?? line.skuBusinessId
    const isSame =
      productBusinessId === line.productBusinessId && skuBusinessId === line.skuBusinessId
    if (isSame) return undefined
    changedLines += 1
    return { productBusinessId, skuBusinessId }
  })
  if (changedLines === 0) return
  log.info('[REWIRE] Updated in-memory cart business ids after product conflict merge')
}
