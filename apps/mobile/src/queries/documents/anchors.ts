/** Where a document stands in a list, so that the list can be opened again at the same place. */

import { compareByCodeUnits, snakeToCamel } from '@corvane/shared/records'

export interface DocumentAnchor {
  readonly billNo: string
  readonly dateMs: number
  readonly createdAtMs: number
  /** In a list of several kinds, where numbers alone don't tell documents apart. */
  readonly documentType?: string | undefined
}

/** Of a record, or of a row of the timeline. */
export function documentAnchor(row: object, dateColumn: string): DocumentAnchor {
  const documentType = Reflect.get(row, 'documentType')
  return {
    billNo: String(Reflect.get(row, 'billNo') ?? ''),
    dateMs: toMs(Reflect.get(row, snakeToCamel(dateColumn)) ?? Reflect.get(row, 'businessDate')),
    createdAtMs: toMs(Reflect.get(row, 'createdAt')),
    ...(typeof documentType === 'string' && { documentType }),
  }
}

/** The newest first, as SQL sorts them: texts by their characters, whatever the device's language. */
export function compareDocumentAnchors(a: DocumentAnchor, b: DocumentAnchor): number {
  return (
    b.dateMs - a.dateMs ||
    b.createdAtMs - a.createdAtMs ||
    compareByCodeUnits(a.documentType ?? '', b.documentType ?? '') ||
    compareByCodeUnits(b.billNo, a.billNo)
  )
}

/** The document's own place, else that which its dates give it. Headings between the rows have no bill number. */
export function resolveDocumentAnchorIndex(
  rows: readonly object[],
  anchor: DocumentAnchor,
  dateColumn: string,
): number {
  const places = rows.map((row) => documentAnchor(row, dateColumn))
  const own = places.findIndex(
    ({ billNo, documentType }) =>
      billNo !== '' && billNo === anchor.billNo && documentType === anchor.documentType,
  )
  if (own >= 0) return own
  const next = places.findIndex(
    (place) => place.billNo !== '' && compareDocumentAnchors(place, anchor) >= 0,
  )
  return next >= 0 ? next : Math.max(0, rows.length - 1)
}

function toMs(time: unknown): number {
  const ms = time instanceof Date ? time.getTime() : Number(time ?? 0)
  return Number.isFinite(ms) ? ms : 0
}
