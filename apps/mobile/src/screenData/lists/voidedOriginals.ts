/** Receipts and payments are voided by a record of their own, whose number is made from theirs. */

import { MONEY_NUMBERS, type MoneyTable } from '@corvane/shared/ledger'

/** The numbers under which the voidings of these records would be found. */
export function voidingBillNos(
  table: MoneyTable,
  listed: readonly { readonly billNo: string | null }[],
): readonly string[] {
  const numbers = listed.flatMap(({ billNo }) =>
    billNo ? [MONEY_NUMBERS[table].numberOf(billNo, 'cancel')] : [],
  )
  return [...new Set(numbers)].sort()
}

/** What the voidings and the voided have in common. */
export function sourceBillNos(
  table: MoneyTable,
  voidings: readonly { readonly billNo: string | null }[],
): ReadonlySet<string> {
  return new Set(voidings.map(({ billNo }) => MONEY_NUMBERS[table].sourceOf(billNo ?? '')))
}

/** False of the voiding itself, which has the same source. */
export function isVoidedOriginal(
  table: MoneyTable,
  billNo: string,
  voidedSources: ReadonlySet<string>,
): boolean {
  const { sourceOf, numberOf } = MONEY_NUMBERS[table]
  return (
    billNo !== '' && billNo !== numberOf(billNo, 'cancel') && voidedSources.has(sourceOf(billNo))
  )
}
