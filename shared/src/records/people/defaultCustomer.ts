/** Sales without a chosen customer go to one ordinary customer row, known by a phone that nobody has. */
export const DEFAULT_CUSTOMER: {
  readonly NAME: string
  readonly PHONE: string
  readonly TAGS: readonly string[]
} = { NAME: '散户', PHONE: '00000000000', TAGS: [] }

export function isWalkInCustomerPhone(phone: string | null | undefined): boolean {
  return phone === DEFAULT_CUSTOMER.PHONE
}
