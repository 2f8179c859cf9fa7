import { SYNC_ERROR_CODES } from '@corvane/shared/sync'
import type { Fault, PushRights } from './faults'
import { businessIdOf, isAddedPart, isRemoval, productOf } from './productFates'
import type { PushedRow } from './pushedRows'

/** What keeps a product from being removed, and its parts from being added. */
export function findFateFault(row: PushedRow, { fates }: PushRights): Fault | undefined {
  if (isRemoval(row) && fates.stocked.has(businessIdOf(row))) return STOCKED
  return isAddedPart(row) && fates.gone.has(productOf(row)) ? GONE : undefined
}

const STOCKED: Fault = {
  code: SYNC_ERROR_CODES.CAUSALITY_CONFLICT,
  message: 'More of the product has come in',
}

const GONE: Fault = {
  code: SYNC_ERROR_CODES.FK_VIOLATION,
  message: 'The product was removed',
  field: 'productBusinessId',
}
