import { SYNC_ERROR_CODES } from '@corvane/shared/sync'
import type { Fault, PushRights } from './faults'
import { isPartnerRemoval } from './partnerFates'
import { businessIdOf, isAddedPart, isRemoval, productOf } from './productFates'
import type { PushedRow } from './pushedRows'

/** What keeps a product or partner from being removed, and a product's parts from being added. */
export function findFateFault(row: PushedRow, { fates, owing }: PushRights): Fault | undefined {
  if (isPartnerRemoval(row) && owing.has(row.next.id)) return OWING
  if (isRemoval(row) && fates.stocked.has(businessIdOf(row))) return STOCKED
  return isAddedPart(row) && fates.gone.has(productOf(row)) ? GONE : undefined
}

const STOCKED: Fault = {
  code: SYNC_ERROR_CODES.CAUSALITY_CONFLICT,
  message: 'More of the product has come in',
}

const OWING: Fault = {
  code: SYNC_ERROR_CODES.CAUSALITY_CONFLICT,
  message: 'Another device has written something for the partner',
}

const GONE: Fault = {
  code: SYNC_ERROR_CODES.FK_VIOLATION,
  message: 'The product was removed',
  field: 'productBusinessId',
}
