import type { PartnerType } from '@corvane/shared/ledger'
import {
  validateCustomerForPersistence,
  validateSupplierForPersistence,
} from '@corvane/shared/records'

const VALIDATORS = {
  customer: validateCustomerForPersistence,
  supplier: validateSupplierForPersistence,
} as const

/** Customers are told apart by their phone, suppliers by their name. */
export function validatePartner(partnerType: PartnerType, fields: object) {
  return VALIDATORS[partnerType](fields)
}
