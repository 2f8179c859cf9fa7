/*
 * Holds each pushed row against sets that were worked out beforehand, so nothing is read from the
 * database here. The first rule that fits gives the fault, and undefined means that none of these
 * rules objects.
 */
import { SYNC_ERROR_CODES } from '@corvane/shared/sync'
import type { Fault, PushRights } from '../faults'
import type { PushedRow } from '../rows/pushedRows'
import { isPartnerRemoval } from './partnerRemovals'
import { businessIdOf, isAddedPart, isRemoval, productOf } from './productRemovals'
import { isWordRemoval } from './wordRemovals'

/** What keeps a thing from being removed, and a product's parts from being added. */
export function findRemovalFault(
  row: PushedRow,
  { removals, owing, usedWords }: PushRights,
): Fault | undefined {
  // Partners are looked up by row id, as findOwing collects them, but products below by business
  // id.
  if (isPartnerRemoval(row) && owing.has(row.next.id)) return OWING
  if (isWordRemoval(row) && usedWords.has(row.next.id)) return USED
  if (isRemoval(row) && removals.stocked.has(businessIdOf(row))) return STOCKED
  // A part is judged by its product's id, not its own.
  return isAddedPart(row) && removals.gone.has(productOf(row)) ? GONE : undefined
}

const STOCKED: Fault = {
  code: SYNC_ERROR_CODES.CAUSALITY_CONFLICT,
  message: 'More of the product has come in',
}

const OWING: Fault = {
  code: SYNC_ERROR_CODES.CAUSALITY_CONFLICT,
  message: 'Another device has written something for the partner',
}

const USED: Fault = {
  code: SYNC_ERROR_CODES.CAUSALITY_CONFLICT,
  message: 'Another device has given it to goods',
}

const GONE: Fault = {
  code: SYNC_ERROR_CODES.FK_VIOLATION,
  message: 'The product was removed',
  field: 'productBusinessId',
}
