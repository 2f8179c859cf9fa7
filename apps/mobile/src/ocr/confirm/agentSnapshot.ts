/** What the agent sees of a slip that is being checked, and what it may do to its rows. */

import { getPurchaseOcrProposedDisplayCode, isMixedPriceOcrRow } from '@corvane/shared/recognition'
import { createEmptySnapshotBundle, type SnapshotBundle } from '../../agent/snapshot/bundle'
import {
  type LineName,
  nameLine,
  registerLinePrice,
  registerLineQuantity,
} from '../../agent/snapshot/lineFields'
import { registerTapButton } from '../../agent/snapshot/operables'
import { completeSnapshot } from '../../agent/snapshot/toolRegistry'
import { productSpecContext } from '../../agent/tools/specAxes'
import { type RematchPorts, registerRematchTool } from './rematchTool'
import type { OcrConfirmRow } from './session'

/**
 * The caller passes no getRows: it is made here from the rows that were not skipped, so the
 * rematch tool works on the same rows as the snapshot.
 */
export interface OcrConfirmSnapshotPorts extends Omit<RematchPorts, 'getRows'> {
  /** In the order in which the user sees them. */
  readonly rows: readonly OcrConfirmRow[]
  /**
   * Without this right a row gets no price field at all, neither to read nor to set.
   */
  readonly canViewCosts: boolean
  readonly confirmDisabled: boolean
  readonly onConfirm: () => void
  readonly onCancel: () => void
}

/**
 * A row with the name that it got before the skipped ones were taken out.
 */
interface PlacedRow {
  readonly row: OcrConfirmRow
  readonly name: LineName
}

/**
 * Names come first and the filter second. Of three rows with the second skipped, the last is still
 * named by index 2, though it stands second among the product lines.
 */
export function buildOcrConfirmSnapshot(ports: OcrConfirmSnapshotPorts): SnapshotBundle {
  const { confirmDisabled, onConfirm, onCancel } = ports
  // Those that were skipped keep their place before the user's eyes: the third row stays the third.
  const placed = ports.rows
    .map((row, index) => ({ row, name: nameLine(index, getPurchaseOcrProposedDisplayCode(row)) }))
    .filter(({ row }) => row.selection.type !== 'skipped')
  const bundle = createEmptySnapshotBundle({
    ...productSpecContext(),
    productLines: placed.map(describeRow),
  })
  // Each call adds its targets to the same bundle, so this has to come before the snapshot is
  // completed.
  for (const each of placed) registerRow(bundle, each, ports)
  // Registered also while it is disabled: the agent finds the button and learns that it can't be
  // used now.
  registerTapButton(bundle, 'footer/confirm', '加入进货单', onConfirm, {
    enabled: !confirmDisabled,
  })
  registerTapButton(bundle, 'footer/cancel', '取消', onCancel, { aliases: ['返回'] })
  // These are the rows as they were when the snapshot was built; later changes need a new
  // snapshot.
  const getRows = () => placed.map(({ row }) => row)
  return completeSnapshot(bundle, 'purchaseOcr', (registry) =>
    registerRematchTool(registry, { ...ports, getRows }),
  )
}

function describeRow({ row, name: { label } }: PlacedRow) {
  const { id: lineRef, selection, skuBreakdown } = row
  // For a bound row the product decides, not the slip: six pieces without colours, bound to a
  // product with colours, are still 'multi'. Any other row goes by its own breakdown.
  const isSplit =
    selection.type === 'existing'
      ? selection.selectedProduct.specMode === 'multi'
      : skuBreakdown.length > 0
  return {
    lineRef,
    label,
    specMode: isSplit ? ('multi' as const) : ('single' as const),
    isNewProductDraft: selection.type === 'new',
    canRegisterSpecs: false,
  }
}

function registerRow(
  bundle: SnapshotBundle,
  { row, name }: PlacedRow,
  { dispatch, canViewCosts }: OcrConfirmSnapshotPorts,
): void {
  // An unread quantity is registered as null below, so that the number in the row isn't taken for
  // one that was read.
  const { id: rowId, quantity, quantityMissing, unitPrice } = row
  const { place, label } = name
  // Encoded because a slash in the id would otherwise add a level to the path.
  const prefix = `rows/${encodeURIComponent(rowId)}`
  bundle.lineTargets.push({ lineRef: rowId, itemId: rowId, label })
  const skip = () => dispatch({ type: 'SKIPPED', rowId })
  registerTapButton(bundle, `${prefix}/delete`, `不加入${label}`, skip, {
    aliases: [`跳过${place}`, `删掉${place}`],
  })
  // A row with several prices can be left out here, but has no single quantity or price to set.
  if (isMixedPriceOcrRow(row)) return
  registerLineQuantity(bundle, {
    prefix,
    name,
    value: quantityMissing ? null : quantity,
    onSet: (counted) => dispatch({ type: 'QUANTITY_CHANGED', rowId, quantity: counted }),
  })
  if (!canViewCosts) return
  registerLinePrice(bundle, {
    prefix,
    name,
    value: unitPrice,
    onSet: (price) => dispatch({ type: 'UNIT_PRICE_CHANGED', rowId, unitPrice: price }),
  })
}
