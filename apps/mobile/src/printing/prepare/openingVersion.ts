/** A receipt shows its document as it was first written, whatever was changed or paid since. */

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
  const live = history.filter((row) => !row.isDeleted)
  const created = live.find(({ eventType }) => eventType === 'created')
  if (created) return created
  const { billNo } = current
  logger.warn('The event that created a document is missing', { billNo })
  return live.find(({ sequence }) => sequence === 1) ?? current
}

export function pickOpeningDetails<Row extends VersionRow & { readonly sortOrder: number }>(
  history: readonly Row[],
  current: readonly Row[],
): readonly Row[] {
  const created = history.filter((row) => row.eventType === 'created' && !row.isDeleted)
  if (created.length > 0) return [...created].sort((a, b) => a.sortOrder - b.sortOrder)
  if (history.length > 0) {
    const billNo = history[0]?.billNo
    logger.warn('The lines that a document began with are missing', { billNo })
  }
  return current
}
