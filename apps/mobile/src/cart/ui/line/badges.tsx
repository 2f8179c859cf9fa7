/*
 * Builds the small badges of a line and draws them. A badge is a ready constant, a LineBadge
 * translated by the words and colours of the config, or a figure of accuracy. Each ends up as an
 * InlineBadge, a label with three colours, so InlineBadgeView needn't know where it came from.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { useCartMetaStyles } from '../../../ui/density/useDensityTokens'
import { Colors } from '../../../ui/tokens'
import { getBadgeColors, getBadgeLabel, type LineBadge } from './config'

export interface InlineBadge {
  readonly label: string
  readonly backgroundColor: string
  readonly borderColor: string
  readonly textColor: string
}

const RED = { backgroundColor: '#FFF0F0', borderColor: '#FF3B30', textColor: '#FF3B30' }

/** The customer has bought the product before. */
export const REPURCHASE_INLINE_BADGE: InlineBadge = { label: '补', ...RED }
export const NEW_PRODUCT_DRAFT_INLINE_BADGE: InlineBadge = { label: '新', ...RED }

/**
 * Compared before rounding, and 0.8 itself passes: 0.796 reads 80% but is still drawn in the error
 * colours.
 */
const LOWEST_TRUSTED_ACCURACY = 0.8

/**
 * A type unknown to the config comes out grey and, unless it brings a label, without words.
 */
export function toInlineBadge(badge: LineBadge): InlineBadge {
  const { background, border, text } = getBadgeColors(badge)
  return {
    label: getBadgeLabel(badge),
    backgroundColor: background,
    borderColor: border,
    textColor: text,
  }
}

/** How much of a slip's line was read for certain. */
export function createAccuracyBadge(accuracy: number): InlineBadge {
  const { main, light } = accuracy < LOWEST_TRUSTED_ACCURACY ? Colors.error : Colors.primary
  return {
    label: `识别率: ${Math.round(accuracy * 100)}%`,
    backgroundColor: light,
    borderColor: main,
    textColor: main,
  }
}

export function InlineBadgeView({ badge }: { readonly badge: InlineBadge }) {
  const { label, backgroundColor, borderColor, textColor } = badge
  // Later styles win, so the density's text style can replace the font size of 11, and the badge's
  // own colour comes last.
  const { badge: textStyle } = useCartMetaStyles()
  return (
    <View style={[INLINE_BADGE_VISUAL_TOKENS.box, { backgroundColor, borderColor }]}>
      <AppText
        role="meta"
        style={[INLINE_BADGE_VISUAL_TOKENS.text, textStyle, { color: textColor }]}
      >
        {label}
      </AppText>
    </View>
  )
}

const INLINE_BADGE_VISUAL_TOKENS = StyleSheet.create({
  box: { paddingHorizontal: 8, paddingVertical: 3, borderWidth: 1, borderRadius: 4 },
  text: { fontSize: 11, fontWeight: '600' },
})
