/** The stocktake that takes a deleted product's stock to 0. */

import { moveAgain } from '@corvane/shared/ledger'
import { lineAmount, safeAdd } from '@corvane/shared/money'
import { type DbMutationPlan, emptyDbMutationPlan } from '../mutations/plan'
import type { PendingCheck } from './pendingChecks'

type Line = PendingCheck['lines'][number]
type Movement = PendingCheck['movements'][number]

/** Writes it as if it had known this stock. A SKU that has none needs no line. */
export function planZeroingAnew(
  { header, lines, movements }: PendingCheck,
  stock: ReadonlyMap<string, number>,
): DbMutationPlan {
  const pieces = (row: Line | Movement) => stock.get(row.skuBusinessId) ?? 0
  const kept = lines.filter((line) => pieces(line) !== 0)
  if (kept.length === 0) {
    return { ...emptyDbMutationPlan(), destroyRecords: [header, ...lines, ...movements] }
  }
  const diffAmounts = kept.map((line) => lineAmount(line.costPrice, 0 - pieces(line)))
  const diffQuantity = safeAdd(...kept.map((line) => 0 - pieces(line)))
  return {
    ...emptyDbMutationPlan(),
    destroyRecords: [...lines, ...movements].filter((row) => pieces(row) === 0),
    fieldUpdates: [
      { record: header, assignments: { diffQuantity, diffAmount: safeAdd(...diffAmounts) } },
      ...kept.map((record) => ({ record, assignments: { bookQuantity: pieces(record) } })),
      ...movements
        .filter((movement) => pieces(movement) !== 0)
        .map((record) => {
          const assignments = { ...moveAgain(record, 0 - pieces(record)) }
          return { record, assignments }
        }),
    ],
  }
}
