/*
 * Narrows a partner's products to those that match what was typed. The text first passes through
 * `useKeywordInForce` with the debounce time of the catalogue, and the keyword that comes out
 * decides whether a search is run.
 */
import type { SearchInputSource } from '@corvane/shared/recognition'
import { defer, of } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { filterPartnerProductRankingByProductSearch } from '../../queries/partners/productRanking'
import { useObservable } from '../../queries/useObservable'
import {
  CATALOGUE_KEYWORD_DEBOUNCE_MS,
  useKeywordInForce,
} from '../../screenData/lists/useKeywordInForce'
import { useSessionShop } from '../../services/session/useSessionShop'
import type { PartnerProduct } from './goods'

/**
 * One shared array, because a new one on each render would count as changed products and start the
 * search again.
 */
const NONE: readonly PartnerProduct[] = []

/** Those that the keyword means, by the search of the catalogue. */
export function useSearchedProducts(
  products: readonly PartnerProduct[] = NONE,
  typed: string,
  inputSource: SearchInputSource,
) {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  const keyword = useKeywordInForce(typed, CATALOGUE_KEYWORD_DEBOUNCE_MS)
  const search = { database, tenantId, shopId, items: products, keyword, inputSource }
  // A blank keyword gives the products back without a search. `defer` holds the search back until
  // someone subscribes.
  const { value, loading } = useObservable(
    () =>
      keyword.trim() === ''
        ? of(products)
        : defer(() => filterPartnerProductRankingByProductSearch(search)),
    [database, tenantId, shopId, products, keyword, inputSource],
    products,
  )
  return { products: value, loading }
}
