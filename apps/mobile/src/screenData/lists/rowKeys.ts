/** As much of a listed row as tells it from the others: of a record, or of the timeline with its day headings. */
export interface DocumentRow {
  readonly id: string
  readonly billNo?: string | null | undefined
  /** In a list of several kinds. */
  readonly documentType?: string | undefined
}

/** The same for all versions of a document. */
export function documentRowKey({ id, billNo, documentType }: DocumentRow): string {
  if (!billNo) return id
  return documentType === undefined ? billNo : `${documentType}:${billNo}`
}

/** A document that moved to the next page meanwhile stays where it was. */
export function mergeUniqueRows<Row extends DocumentRow>(
  existing: readonly Row[],
  incoming: readonly Row[],
): readonly Row[] {
  const keys = new Set(existing.map(documentRowKey))
  const added = incoming.filter((row) => {
    const key = documentRowKey(row)
    return !keys.has(key) && keys.add(key)
  })
  return [...existing, ...added]
}
