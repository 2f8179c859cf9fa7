/** Keeps what is selected in sight above a list that is searched or read page by page. */

export interface SelectableRow {
  readonly productBusinessId: string
  readonly productCode?: string | undefined
}

function productMatchesSelectionSearch(
  { productCode = '' }: SelectableRow,
  query: string,
): boolean {
  return productCode.toLowerCase().includes(query.trim().toLowerCase())
}

/** Selected products that the list lacks go before it; so does, in any case, the forced one. */
export function mergePinnedSelectionProducts<Row extends SelectableRow>(
  listed: readonly Row[],
  selected: readonly Row[],
  query = '',
  forcedProductBusinessId?: string | undefined,
): readonly Row[] {
  const isForced = (row: Row) => row.productBusinessId === forcedProductBusinessId
  const isMatch = (row: Row) => productMatchesSelectionSearch(row, query)
  const listedIds = new Set(listed.map(({ productBusinessId }) => productBusinessId))
  const pinned = selected.filter(
    (row) =>
      row.productBusinessId !== '' &&
      !listedIds.has(row.productBusinessId) &&
      (isForced(row) || isMatch(row)),
  )
  if (pinned.length === 0) return listed
  const first = pinned.filter(isForced)
  const others = pinned.filter((row) => !isForced(row))
  const hits = listed.filter(isMatch)
  const rest = listed.filter((row) => !isMatch(row))
  return [...first, ...others, ...hits, ...rest]
}
