import type { Supplier } from '../../database/models'
import { type ListedBalances, resolveProjectedPartnerBalance } from './order'

export interface SupplierRow {
  readonly id: string
  readonly name: string
  /** Who is asked for there, and under which number. */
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
  return suppliers.map(({ id, name, contact, phone, mobile }) => ({
    id,
    name,
    subtitle: [contact, canViewPhone && (phone || mobile)].filter(Boolean).join(' · '),
    balance: resolveProjectedPartnerBalance(balancesReady, balances, id),
  }))
}
