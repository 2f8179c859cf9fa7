/*
 * Turns supplier records into the rows a list draws, leaving out phone numbers the user may not
 * see.
 */
import type { Supplier } from '../../database/models'
import { type ListedBalances, resolveProjectedPartnerBalance } from './order'

export interface SupplierRow {
  readonly id: string
  readonly name: string
  /** The number first: where there is little room, the end is cut. */
  readonly subtitle: string
  readonly balance: number | undefined
}

interface Shown {
  readonly balances: ListedBalances
  readonly balancesReady: boolean
  readonly canViewPhone: boolean
}

export function toSupplierRows(
  suppliers: readonly Pick<Supplier, 'id' | 'name' | 'contact' | 'phone' | 'mobile'>[],
  { balances, balancesReady, canViewPhone }: Shown,
): readonly SupplierRow[] {
  // The mobile number steps in only when the phone is empty. Missing parts take their separator
  // with them: '138' and 'Li' give '138 · Li', and without the right to see phones just 'Li' is
  // left.
  return suppliers.map(({ id, name, contact, phone, mobile }) => ({
    id,
    name,
    subtitle: [canViewPhone && (phone || mobile), contact].filter(Boolean).join(' · '),
    balance: resolveProjectedPartnerBalance(balancesReady, balances, id),
  }))
}
