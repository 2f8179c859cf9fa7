import { Spacing } from '../tokens'

export const HEADER_ACTION_BUTTON_HIT_SLOP = { top: 10, bottom: 10, left: 10, right: 10 } as const

export const headerActionButtonStyle = {
  paddingVertical: Spacing.xs,
  paddingHorizontal: 6,
} as const
