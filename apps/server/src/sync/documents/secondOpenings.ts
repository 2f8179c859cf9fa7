/**
 * What a partner owed and what a shelf held before the first document is entered once in each shop. Two devices may have
 * copied it from the same book, and then the first entry stands.
 */

import { buildOpeningBalanceSnapshot } from '@corvane/shared/ledger'
import { isOpeningFigure, SYNC_ERROR_CODES } from '@corvane/shared/sync'
import type { Fault, RowFault } from '../faults'
import type { PushedRow } from '../rows/pushedRows'
import type { History } from './history'
import { isCorrection, readFlow } from './openingBalances'
import type { Unit } from './units'

export function findSecondOpening(rows: Unit, history: History): RowFault | undefined {
  const row = rows.find(isOpening)
  if (!row) return undefined
  if (row.table === 'stock_movements' && Number(row.next.quantity) <= 0) return { row, fault: NONE }
  const standing = readStanding(row, history)
  return standing === undefined ? undefined : { row, fault: ENTERED, context: { standing } }
}

/** Of a partner's balance or a SKU's stock. A correction knows what it corrects. */
export function isOpening(row: PushedRow): boolean {
  return !row.stored && !isCorrection(row) && isOpeningFigure(row.table, row.next)
}

const NONE: Fault = {
  code: SYNC_ERROR_CODES.PERMISSION_DENIED,
  message: 'No shelf has ever held less than nothing',
}

const ENTERED: Fault = {
  code: SYNC_ERROR_CODES.UNIQUE_VIOLATION,
  message: 'Another device has entered this already',
}

/** In the partner's terms, or in pieces. Nothing when there is no entry yet. */
function readStanding({ table, next }: PushedRow, history: History): number | undefined {
  if (table === 'stock_movements') {
    const [known] = history
      .openingsOf(table, String(next.skuBusinessId))
      .filter(({ shopId }) => shopId === next.shopId)
    return known && Number(known.quantity)
  }
  const { tenantId, shopId, partnerType, partnerId } = readFlow(next)
  const { flowIds, openingBalance } = buildOpeningBalanceSnapshot(
    { tenantId, shopId, partnerType, partnerId },
    history.openingsOf('partner_ar_flows', partnerId).map(readFlow),
  )
  return flowIds.length > 0 ? openingBalance : undefined
}
