/*
 * Holds a slip's rows from recognition until they stand in the purchase. Each row is looked up in
 * the catalogue, and again whenever an edit raises its rematchVersion; the answers go through the
 * reducer, which drops outdated ones. Codes of new products are checked against the catalogue, the
 * other rows and the purchase's drafts, as a hint while the user works and once more on
 * confirming. What was added then leaves the list, and the rest stays for another try.
 */
import {
  formatIdentifierCodeForDisplay,
  getPurchaseOcrProposedDisplayCode,
  nextNameDiscriminator,
} from '@corvane/shared/recognition'
import { useEffect, useReducer, useRef, useState } from 'react'
import { loadPartnerQuotes } from '../../cart/quotes/loadQuotes'
import { buildPartnerQuoteQuery } from '../../cart/quotes/quotes'
import { useAttributeStore } from '../../cart/ui/stores/attributeStore'
import { cartActionsOf } from '../../cart/ui/stores/cartActions'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import { useDatabase } from '../../database/DatabaseProvider'
import { createLogger } from '../../log/logger'
import { findProductCodeConflict } from '../../queries/products/codeConflict'
import { ProductSearchService } from '../../queries/search/ProductSearchService'
import { mobileContainer } from '../../services/container'
import { useSessionShop } from '../../services/session/useSessionShop'
import { usePurchasePricingConfigStore } from '../../services/settings/purchasePricing'
import { executePurchaseOcrConfirmation } from './cartWriter'
import type { PurchaseOcrToConfirm } from './handoff'
import { type OcrCandidate, selectBestOcrCandidate, toMatchedProduct } from './matching'
import { needsPostCartSkuAllocation, type OcrConfirmOutcome } from './rowTexts'
import {
  isNewProductRow,
  type OcrConfirmRow,
  type OcrConfirmState,
  ocrConfirmReducer,
  startOcrConfirm,
} from './session'

const log = createLogger('PurchaseOcr')

/** The rows of a slip, matched with the catalogue, and the way of each into the purchase. */
export function useOcrConfirm({ rows: recognised, supplier }: PurchaseOcrToConfirm) {
  // The recognised rows are read on the first draw alone: another slip needs the hook mounted
  // anew.
  const [rows, dispatch] = useReducer(ocrConfirmReducer, recognised, startOcrConfirm)
  const [isConfirming, setConfirming] = useState(false)
  const { match, matchAs, search } = useCatalogue(supplier.id)
  // The last version asked for, by row. The effect below runs at each change of the rows, its own
  // answers included, and without this would ask for the same match again and again.
  const asked = useRef(new Map<string, number>())
  useEffect(() => {
    for (const row of rows) {
      const { id: rowId, rematchVersion: version } = row
      if (asked.current.get(rowId) === version) continue
      // Noted before the answer comes, so a redraw in between doesn't ask twice. A price edit that
      // moves a row from version 0 to 1 asks once more, and the reducer drops the answer to 0 if
      // it comes later.
      asked.current.set(rowId, version)
      match(row).then(
        (found) => dispatch({ type: 'REMATCH_RESOLVED', rowId, version, match: found }),
        (error) => {
          log.error('A row of a slip could not be matched', error)
          // The user can still say what it is.
          dispatch({ type: 'REMATCH_RESOLVED', rowId, version, match: { resolution: 'attention' } })
        },
      )
    }
  }, [rows, match])

  const findConflict = useCodeConflicts(rows)
  // A text, so that the effect compares it by value: it runs when a new product comes, goes or
  // changes its code. The hints that it dispatches alter the rows but not this text, so it doesn't
  // set itself off.
  const freshCodes = codesOfNewProducts(rows)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a code that changes may free that of another row
  useEffect(() => {
    let isCurrent = true
    const tellConflicts = async () => {
      for (const row of rows.filter(isNewProductRow)) {
        const hint = await findConflict(row)
        // The codes have changed since, or the screen is gone: a newer run tells the hints, and
        // this one must not overwrite them.
        if (!isCurrent) return
        dispatch({ type: 'CODE_CONFLICT_HINT_SET', rowId: row.id, hint })
      }
    }
    // They are checked once more before anything is added.
    if (freshCodes) tellConflicts().catch((error) => log.error('款号检查失败', error))
    return () => {
      isCurrent = false
    }
  }, [freshCodes])
  const checkCode = async (row: OcrConfirmRow): Promise<string | undefined> => {
    const hint = await findConflict(row)
    dispatch({ type: 'CODE_CONFLICT_HINT_SET', rowId: row.id, hint })
    return hint
  }
  return {
    rows,
    dispatch,
    search,
    isConfirming,
    async bind({ id: rowId }: OcrConfirmRow, product: OcrCandidate) {
      // The price lookup is awaited first. By then the row may have been edited, so just its id is
      // passed on and the reducer changes the row as it stands.
      dispatch({ type: 'MATCH_CONFIRMED', rowId, product: await matchAs(product) })
    },
    async markAsNew(row: OcrConfirmRow) {
      // Codes that a new name must keep clear of: what the search finds, and those of the other
      // rows, skipped ones included.
      const taken = (await search(getPurchaseOcrProposedDisplayCode(row))).map(
        ({ productCode }) => productCode,
      )
      const others = rows.filter(({ id }) => id !== row.id).map(getPurchaseOcrProposedDisplayCode)
      // A code that is free gets no discriminator, which also clears one from before.
      const discriminator = (await findConflict(row))
        ? nextNameDiscriminator(row, [...taken, ...others])
        : undefined
      dispatch({ type: 'MARKED_AS_NEW', rowId: row.id, discriminator })
    },
    /** Nothing is added while codes of new products are taken, which are told. */
    async confirm(): Promise<OcrConfirmOutcome | readonly string[]> {
      setConfirming(true)
      try {
        const wanted = rows.filter(({ selection }) => selection.type !== 'skipped')
        const fresh = wanted.filter(isNewProductRow)
        // Two new rows with the same code conflict with each other and give the same hint, which
        // is told once.
        const conflicts = new Set<string>()
        for (const row of fresh) {
          // Goes through checkCode so that the hint also shows at the row, not just in the list
          // returned. The rows are all checked before the first is added.
          const hint = await checkCode(row)
          if (hint) conflicts.add(hint)
        }
        if (conflicts.size > 0) return [...conflicts]
        const added = await executePurchaseOcrConfirmation(wanted, {
          supplier,
          cartActions: cartActionsOf('purchase'),
          attributes: useAttributeStore.getState(),
          markup: usePurchasePricingConfigStore.getState(),
        })
        // Rows that failed or were skipped stay in the list.
        dispatch({ type: 'ROWS_REMOVED', rowIds: added })
        // Counted from the rows as they were when confirming began, so the removal above doesn't
        // matter. Of 6 rows with 2 skipped and 3 added, 1 failed.
        return {
          added: added.length,
          failed: wanted.length - added.length,
          skipped: rows.length - wanted.length,
          toAllocate: wanted.filter(
            (row) => added.includes(row.id) && needsPostCartSkuAllocation(row),
          ).length,
        }
      } finally {
        // Also reached when conflicts end the attempt early or the writing throws; the screen
        // would otherwise stay busy.
        setConfirming(false)
      }
    },
  }
}

/** Blank while rows are still being matched. */
function codesOfNewProducts(rows: OcrConfirmState): string {
  // An open match may still turn a row into a known product, so checking its code as new would be
  // too early.
  if (rows.some(({ awaitsMatch }) => awaitsMatch)) return ''
  return rows
    .filter(isNewProductRow)
    .map((row) => `${row.id} ${getPurchaseOcrProposedDisplayCode(row)}`)
    .join('\n')
}

function useCatalogue(supplierId: string) {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  // Built once, in the state, to keep match the same function between draws: a new one each time
  // would rerun the effect that depends on it. Database, shop and supplier are therefore those of
  // the first draw.
  const [catalogue] = useState(() => {
    const products = new ProductSearchService(database, tenantId)
    const readLastDeals = async (candidates: readonly OcrCandidate[]) => {
      const lines = candidates.map(({ productBusinessId, skus }) => ({
        productBusinessId,
        skuBusinessIds: skus.map(({ id }) => id),
      }))
      const shop = { tenantId, shopId, partnerId: supplierId }
      const query = buildPartnerQuoteQuery('purchase', shop, lines)
      // With nothing to ask about, there are simply no last deals, and the repository isn't
      // touched.
      if (!query || lines.length === 0) return {}
      const repository = mobileContainer.resolve('PARTNER_QUOTE_REPOSITORY')
      return (await loadPartnerQuotes({ database, repository }, query, lines)).history.byProduct
    }
    return {
      async match(row: OcrConfirmRow) {
        const code = getPurchaseOcrProposedDisplayCode(row)
        const candidates = await products.fetchPurchaseOcrCatalogCandidates({
          proposedCode: code,
          shopId,
          supplierId,
          isTyped: row.editedFields !== undefined,
        })
        const lastDeals = await readLastDeals(candidates)
        return selectBestOcrCandidate({ code, row, candidates, supplierId, lastDeals })
      },
      // Looks up the last deals for the chosen product as match does for its candidates, so a
      // product picked by hand has a price to compare with, too.
      matchAs: async (product: OcrCandidate) =>
        toMatchedProduct(product, { supplierId, lastDeals: await readLastDeals([product]) }),
      async search(keyword: string): Promise<readonly OcrCandidate[]> {
        // A blank keyword finds nothing, rather than being passed to the search.
        if (keyword.trim() === '') return []
        const { items } = await products.search(
          { keyword: keyword.trim(), shopId, limit: 20, searchScene: 'purchase' },
          { includeSupplierInfo: true },
        )
        return items
      },
    }
  })
  return catalogue
}

/** The new products of this slip and of the purchase would come twice, too. */
function useCodeConflicts(rows: OcrConfirmState) {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  return async (row: OcrConfirmRow): Promise<string | undefined> => {
    const code = getPurchaseOcrProposedDisplayCode(row)
    // A missing code counts as a conflict, so confirm stops at such a row as well.
    if (code === '') return '请填写款号'
    // The row itself is left out, or each new product would conflict with its own code. Rows bound
    // to known products aren't siblings: they create nothing.
    const siblingCodes = [
      ...rows
        .filter((other) => other.id !== row.id && isNewProductRow(other))
        .map(getPurchaseOcrProposedDisplayCode),
      ...getCartSceneItems('purchase')
        .filter(({ isNewProductDraft }) => isNewProductDraft)
        .map(({ productCode }) => productCode),
    ]
    const conflict = await findProductCodeConflict({ database, tenantId, code, siblingCodes })
    return conflict ? `款号 ${formatIdentifierCodeForDisplay(conflict.code)} 已存在` : undefined
  }
}
