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
export function validatePartner<Fields extends object>(partnerType: PartnerType, fields: Fields) {
  return VALIDATORS[partnerType](fields)
}
