/** A receipt shows its document as it was first written, whatever was changed or paid since. */

import { pickOpeningDetailRows, pickOpeningHeaderRow } from '@corvane/shared/sync'
import { createLogger } from '../../log/logger'

interface VersionRow {
  readonly billNo: string
  readonly eventType: string
  readonly sequence: number
  readonly isDeleted: boolean
}

const logger = createLogger('OpeningVersion')

/** `history` from the oldest version on. Where the first one is missing, the next best stands in. */
export function pickOpeningHeader<Row extends VersionRow>(
  history: readonly Row[],
  current: Row,
): Row {
  const opening = pickOpeningHeaderRow(history, current)
  if (opening.eventType !== 'created') {
    const { billNo } = current
    logger.warn('The event that created a document is missing', { billNo })
  }
  return opening
}

export function pickOpeningDetails<Row extends VersionRow & { readonly sortOrder: number }>(
  history: readonly Row[],
  current: readonly Row[],
): readonly Row[] {
  const opening = pickOpeningDetailRows(history, current)
  if (opening === current && history.length > 0) {
    const billNo = history[0]?.billNo
    logger.warn('The lines that a document began with are missing', { billNo })
  }
  return opening
}
