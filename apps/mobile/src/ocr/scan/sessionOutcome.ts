export interface BarcodeScanSessionOutcome {
  readonly kind: 'picker' | 'committed' | 'uncommitted' | 'miss'
  readonly shouldCloseCamera: boolean
  readonly shouldClearSearch: boolean
  /** No barcode led to a product: the printed text may. */
  readonly shouldOcrFallback: boolean
}

/** What follows once the barcodes of one look through the camera have been looked up. */
export function deriveBarcodeScanSessionOutcome({
  hasAmbiguousGroups,
  committedCount,
  hadUniqueCatalogHits,
}: {
  readonly hasAmbiguousGroups: boolean
  readonly committedCount: number
  readonly hadUniqueCatalogHits: boolean
}): BarcodeScanSessionOutcome {
  if (hasAmbiguousGroups) return { ...FOUND, kind: 'picker' }
  if (committedCount > 0) return FOUND
  return hadUniqueCatalogHits
    ? { ...NOTHING_ADDED, kind: 'uncommitted', shouldOcrFallback: false }
    : NOTHING_ADDED
}

const FOUND: BarcodeScanSessionOutcome = {
  kind: 'committed',
  shouldCloseCamera: true,
  shouldClearSearch: true,
  shouldOcrFallback: false,
}

const NOTHING_ADDED: BarcodeScanSessionOutcome = {
  kind: 'miss',
  shouldCloseCamera: false,
  shouldClearSearch: false,
  shouldOcrFallback: true,
}
