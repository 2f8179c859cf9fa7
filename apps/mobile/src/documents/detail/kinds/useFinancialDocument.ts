/*
 * Reads one financial document live from the local database, and the orders that its money
 * settled. The document from the first hook is meant as input for the second, which takes
 * undefined while there is none and then answers an empty list.
 */
import { useDatabase } from '../../../database/DatabaseProvider'
import { useObservable } from '../../../queries/useObservable'
import { useLiveRead } from '../../../screenData/useLiveRead'
import { useSessionShop } from '../../../services/session/useSessionShop'
import type { FinancialType } from './financialAmount'
import {
  type FinancialDocument,
  type FinancialDocumentName,
  observeFinancialDocument,
} from './financialDocument'
import { readSettledDocuments, type SettledDocument } from './settledDocuments'

export function useFinancialDocument(type: FinancialType, name: FinancialDocumentName) {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  // The name is compared by its JSON text, so a caller may build a new object on each render
  // without starting the observation again.
  const { value, ...reading } = useObservable<FinancialDocument | undefined>(
    () => observeFinancialDocument(database, tenantId, type, name),
    [database, tenantId, type, JSON.stringify(name)],
    undefined,
  )
  return { document: reading.loading || reading.error ? undefined : value, ...reading }
}

/**
 * One shared array, so that renders without data get the same reference.
 */
const NONE: readonly SettledDocument[] = []

/** Follows the orders: one may be voided, or the money be voided. */
export function useSettledDocuments(
  type: FinancialType,
  document: FinancialDocument | undefined,
): readonly SettledDocument[] {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const { billNo, referenceNo = null } = document ?? {}
  const { data = NONE } = useLiveRead(
    async () =>
      billNo ? readSettledDocuments(database, tenantId, type, { billNo, referenceNo }) : NONE,
    ['settlement_allocations'],
    [tenantId, type, billNo, referenceNo],
  )
  return data
}
