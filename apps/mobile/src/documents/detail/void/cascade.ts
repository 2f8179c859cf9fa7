/** Voids the receipts of a voided sale, as far as they were taken for it alone, in their whole amount. */

import type { LinkedReceiptItem } from './linkedReceipts'

export interface LinkedReceiptCascade {
  readonly voidedReceiptItems: readonly LinkedReceiptItem[]
  readonly failedReceiptItems: readonly LinkedReceiptItem[]
  /** Those that stay in force. */
  readonly retainedReceiptItems: readonly LinkedReceiptItem[]
}

/** A receipt goes back whole. One that paid for anything else, older debts too, would take that money along. */
export function resolveExclusiveLinkedReceipts(
  items: readonly LinkedReceiptItem[],
): readonly LinkedReceiptItem[] {
  return items.filter(({ prepaymentRemainder }) => prepaymentRemainder === 0)
}

/** `staysBecause`: why none may be voided. */
export function divideReceipts(
  items: readonly LinkedReceiptItem[],
  staysBecause: string | undefined,
) {
  const voided = staysBecause ? [] : resolveExclusiveLinkedReceipts(items)
  return { voided, retained: items.filter((item) => !voided.includes(item)) }
}

/** One after the other; a failure doesn't keep the next one. */
export async function runLinkedReceiptCascadeVoid(
  items: readonly LinkedReceiptItem[],
  selected: readonly LinkedReceiptItem[],
  voidReceipt: (item: LinkedReceiptItem) => Promise<unknown>,
): Promise<LinkedReceiptCascade> {
  const voidedReceiptItems: LinkedReceiptItem[] = []
  const failedReceiptItems: LinkedReceiptItem[] = []
  for (const item of selected) {
    const isVoided = await succeeds(() => voidReceipt(item))
    const outcome = isVoided ? voidedReceiptItems : failedReceiptItems
    outcome.push(item)
  }
  const retainedReceiptItems = items.filter((item) => !selected.includes(item))
  return { voidedReceiptItems, failedReceiptItems, retainedReceiptItems }
}

/** Why it failed was logged where it was written. */
async function succeeds(write: () => Promise<unknown>): Promise<boolean> {
  try {
    await write()
    return true
  } catch {
    return false
  }
}
