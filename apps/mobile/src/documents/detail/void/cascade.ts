/** Voids the receipts of a voided sale, as far as they were taken for it alone. */

import type { LinkedReceiptItem } from './linkedReceipts'

export interface LinkedReceiptCascade {
  readonly voidedReceiptItems: readonly LinkedReceiptItem[]
  readonly failedReceiptItems: readonly LinkedReceiptItem[]
  /** Those that stay in force. */
  readonly retainedReceiptItems: readonly LinkedReceiptItem[]
}

export function resolveExclusiveLinkedReceipts(
  items: readonly LinkedReceiptItem[],
): readonly LinkedReceiptItem[] {
  return items.filter(({ scope }) => scope === 'single')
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
