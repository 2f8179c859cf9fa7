/** Who owes most comes first; what the shop owes its customers is no debt of theirs. */

import { formatCurrencyCompact, safeAdd } from '@corvane/shared/money'

/** By the partner's id. */
export type ListedBalances = ReadonlyMap<string, { readonly balance: number }>

type ReadBalance<Partner> = (partner: Partner) => number
type ReadName<Partner> = (partner: Partner) => string

function sortPartnersByDebtDesc<Partner>(
  partners: readonly Partner[],
  getBalance: ReadBalance<Partner>,
  getName: ReadName<Partner>,
): readonly Partner[] {
  // A credit counts as no debt, so -50 and 0 tie and the name decides between them.
  const debtOf = (partner: Partner) => Math.max(0, getBalance(partner))
  // Sorts a copy, because sort works in place and the caller's array must stay as it is. For debts
  // of 0 and 20 the difference is 20, which puts the second first; a difference of 0 falls through
  // to the name.
  return [...partners].sort(
    (a, b) => debtOf(b) - debtOf(a) || getName(a).localeCompare(getName(b), 'zh-CN'),
  )
}

/**
 * Pinned partners lead whatever they owe and keep the order they came in; the rest are sorted by
 * debt, then name.
 */
export function sortPartnersForPicker<Partner>(
  partners: readonly Partner[],
  {
    getBalance,
    getName,
    isPinnedFirst = () => false,
  }: {
    readonly getBalance: ReadBalance<Partner>
    readonly getName: ReadName<Partner>
    readonly isPinnedFirst?: ((partner: Partner) => boolean) | undefined
  },
): readonly Partner[] {
  // The predicate runs twice for each partner, here and below. It must give the same answer both
  // times, or a partner would be lost or listed twice.
  const others = partners.filter((partner) => !isPinnedFirst(partner))
  return [...partners.filter(isPinnedFirst), ...sortPartnersByDebtDesc(others, getBalance, getName)]
}

export function sortPartnersWhenBalancesReady<Partner extends { readonly balance?: number }>(
  partners: readonly Partner[],
  ready: boolean,
  getBalance: ReadBalance<Partner>,
  getName: ReadName<Partner>,
): readonly Partner[] {
  // Returns the very array it was given: with debts unknown, any order by debt would be arbitrary
  // and would jump later.
  if (!ready) return partners
  // Once balances are ready, a missing one means that nothing is open. getBalance reads these
  // copies, so it sees 0 and not undefined.
  const settled = partners.map((partner) => ({ ...partner, balance: partner.balance ?? 0 }))
  return sortPartnersByDebtDesc(settled, getBalance, getName)
}

/**
 * Credits are skipped, not offset against debts: 20, -50 and 5 add up to 25. No rows give 0.
 */
export function sumPositivePartnerDebt(rows: readonly { readonly balance: number }[]): number {
  return rows.reduce((sum, { balance }) => (balance > 0 ? safeAdd(sum, balance) : sum), 0)
}

/** None until the balances are ready: a debt that isn't added up yet must not read as settled. */
export function resolveProjectedPartnerBalance(
  ready: boolean,
  balances: ListedBalances,
  partnerId: string,
): number | undefined {
  // After the balances are ready, a partner without an entry in the map has 0.
  return ready ? (balances.get(partnerId)?.balance ?? 0) : undefined
}

export function formatProjectedPartnerDebtSummary(ready: boolean, amount: number): string {
  return ready ? formatCurrencyCompact(amount) : '--'
}
