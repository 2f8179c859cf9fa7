/** How wide the conversation and its cards are. */

export const ANALYTICS_CHAT_HORIZONTAL_PADDING = 12
export const ANALYTICS_AVATAR_SIZE = 36
export const ANALYTICS_AVATAR_GAP = 8
export const ANALYTICS_CARD_FRAME_PADDING = 14

export interface AnalyticsLayoutMetrics {
  /** Beside the avatar. */
  readonly contentMaxWidth: number
  /** Within the frame of a card. */
  readonly inlineCardContentWidth: number
}

export function getAnalyticsLayoutMetrics(width: number): AnalyticsLayoutMetrics {
  const sides = 2 * ANALYTICS_CHAT_HORIZONTAL_PADDING
  const contentMaxWidth = width - sides - ANALYTICS_AVATAR_SIZE - ANALYTICS_AVATAR_GAP
  const inlineCardContentWidth = Math.max(0, contentMaxWidth - 2 * ANALYTICS_CARD_FRAME_PADDING)
  return { contentMaxWidth, inlineCardContentWidth }
}
