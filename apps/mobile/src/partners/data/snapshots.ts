/** What the pages of a customer and of a supplier show of their records. */

import type { RecordOf } from '../../database/recordClass'
import { defineRecordSnapshot } from '../../screenData/details/recordSnapshot'

/**
 * Field names stand on the left, column names on the right; id is the one field without a column
 * name.
 */
const COMMON = {
  id: undefined,
  tenantId: 'tenant_id',
  name: 'name',
  phone: 'phone',
  mobile: 'mobile',
  email: 'email',
  address: 'address',
} as const

/**
 * The first call fixes the record type and the second infers the columns from the map, because
 * TypeScript cannot infer only some type arguments of one call.
 */
export const customerDetailSnapshot = defineRecordSnapshot<RecordOf<'customers'>>()({
  ...COMMON,
  gender: 'gender',
  birthday: 'birthday',
  tags: 'tags',
  remark: 'remark',
  memberLevelId: 'member_level_id',
  memberNo: 'member_no',
  creditLimit: 'credit_limit',
  overCreditAction: 'over_credit_action',
  isDeleted: 'is_deleted',
})

export const supplierDetailSnapshot = defineRecordSnapshot<RecordOf<'suppliers'>>()({
  ...COMMON,
  contact: 'contact',
  bankName: 'bank_name',
  bankAccount: 'bank_account',
  remark: 'remark',
  isDeleted: 'is_deleted',
})
