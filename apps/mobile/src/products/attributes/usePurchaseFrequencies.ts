/*
 * Reads how often the session's shop has bought each colour and size over the last 90 days, and
 * gives empty maps to begin with.
 */
import { DAY_MS } from '@corvane/shared/catalog'
import { from } from 'rxjs'
import {
  fetchPurchaseAttributeFrequencyMaps,
  type PurchaseAttributeFrequencies,
} from '../../cart/attributeFrequency'
import { useDatabase } from '../../database/DatabaseProvider'
import { useObservable } from '../../queries/useObservable'
import { useSessionShop } from '../../services/session/useSessionShop'

const A_SEASON_MS = 90 * DAY_MS
/**
 * Kept outside the hook, so renders share one object.
 */
const NONE: PurchaseAttributeFrequencies = { colors: new Map(), sizes: new Map() }

/** How often the shop has bought each colour and size of late. */
export function usePurchaseFrequencies(): PurchaseAttributeFrequencies {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  // The start of the period is worked out when the query is made. As a dependency, Date.now()
  // would differ between renders and start the query again.
  const { value } = useObservable(
    () => from(fetchPurchaseAttributeFrequencyMaps(database, tenantId, Date.now() - A_SEASON_MS)),
    [database, tenantId],
    NONE,
  )
  return value
}
