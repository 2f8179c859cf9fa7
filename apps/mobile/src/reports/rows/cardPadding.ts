/** Of documents, suppliers and movements of money. */
export const REPORT_DETAIL_CARD_PADDING = {
  contentPaddingHorizontal: 16,
  contentPaddingVertical: 14,
} as const

/** Of rows that begin with a rank. */
export const REPORT_RANKING_CARD_PADDING = {
  contentPaddingHorizontal: 12,
  contentPaddingVertical: 14,
} as const

export const PRESSED_OPACITY = 0.7
