/** What a person enters about a partner, apart from what the application keeps beside it. */

const CUSTOMER_FIELDS = [
  'name',
  'pinyin',
  'phone',
  'mobile',
  'email',
  'address',
  'gender',
  'birthday',
  'memberLevelId',
  'memberNo',
  'remark',
  'creditLimit',
  'overCreditAction',
  'tags',
] as const

const SUPPLIER_FIELDS = [
  'name',
  'pinyin',
  'contact',
  'phone',
  'mobile',
  'email',
  'address',
  'bankName',
  'bankAccount',
  'remark',
] as const

type Profile<Partner, Field> = Partial<Pick<Partner, Extract<keyof Partner, Field>>>

/** Fields that the record lacks stay out; empty ones are copied. */
export function customerProfileFields<Partner extends object>(
  customer: Partner,
): Profile<Partner, (typeof CUSTOMER_FIELDS)[number]> {
  return pickOwn(customer, CUSTOMER_FIELDS)
}

export function supplierProfileFields<Partner extends object>(
  supplier: Partner,
): Profile<Partner, (typeof SUPPLIER_FIELDS)[number]> {
  return pickOwn(supplier, SUPPLIER_FIELDS)
}

function pickOwn<Partner extends object, Field extends string>(
  partner: Partner,
  fields: readonly Field[],
): Profile<Partner, Field> {
  const isOwn = (field: Field): field is Extract<keyof Partner, Field> =>
    Object.hasOwn(partner, field)
  const picked: Profile<Partner, Field> = {}
  for (const field of fields.filter(isOwn)) picked[field] = partner[field]
  return picked
}
