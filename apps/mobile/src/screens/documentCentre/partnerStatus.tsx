/*
 * Tells the rows of a document list whether their customer or supplier was deleted. The provider
 * gathers the partners of all documents, asks for their states with one hook and shares the answer
 * through a context. A row must stand below the provider; elsewhere it reads the empty default and
 * sees no partner as deleted.
 */
import { createContext, type ReactNode, use, useMemo } from 'react'
import { usePartnerDeletionStates } from '../../documents/detail/kinds/usePartnerAvailability'
import {
  EMPTY_PARTNER_DELETION_STATES,
  type PartnerRef,
  partnerRefKey,
} from '../../queries/partners/deletionStates'

const DeletionStates = createContext(EMPTY_PARTNER_DELETION_STATES)

/** Asks once for all partners of a list which of them are gone. */
export function DocumentPartnerStatusProvider({
  documents,
  children,
}: {
  readonly documents: readonly object[]
  readonly children: ReactNode
}) {
  // Rebuilt when the array itself changes, so callers should keep passing the same one.
  const refs = useMemo(() => documents.flatMap(listPartners), [documents])
  return <DeletionStates value={usePartnerDeletionStates(refs)}>{children}</DeletionStates>
}

/** False also while that isn't known. */
export function useDocumentPartnerDeleted(ref: PartnerRef | undefined): boolean {
  const states = use(DeletionStates)
  // A partner without a state gives undefined, which the strict comparison turns into false.
  return ref !== undefined && states.get(partnerRefKey(ref)) === true
}

function listPartners(row: object): readonly PartnerRef[] {
  // Some rows hold their values in an object under fields, others are the document themselves.
  const document =
    'fields' in row && typeof row.fields === 'object' && row.fields ? row.fields : row
  const read = (field: string) => String(Reflect.get(document, field) ?? '')
  const tenantId = read('tenantId')
  // A row yields up to two partners; one without an id is left out, and without a tenant none
  // remain.
  return [
    { tenantId, partnerTable: 'customers', partnerId: read('customerId') } as const,
    { tenantId, partnerTable: 'suppliers', partnerId: read('supplierId') } as const,
  ].filter(({ partnerId }) => tenantId !== '' && partnerId !== '')
}
