/*
 * Draws the line above a section, with a count on the left and, if the caller gives a handler, a
 * text to press on the right.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { TouchArea } from '../../ui/containers/TouchArea'
import { Colors, Spacing } from '../../ui/tokens'

export interface SectionActionHeaderProps {
  readonly countLabel: string
  readonly actionLabel: string
  /**
   * Left out, only the count is drawn and actionLabel goes unused.
   */
  readonly onAction?: (() => void) | undefined
}

export function SectionActionHeader({
  countLabel,
  actionLabel,
  onAction,
}: SectionActionHeaderProps) {
  return (
    <View style={styles.row}>
      <AppText role="label" style={styles.count}>
        {countLabel}
      </AppText>
      {onAction && (
        <TouchArea accessibilityLabel={actionLabel} hitSlop={HIT_SLOP} onPress={onAction}>
          <AppText role="label" style={styles.action}>
            {actionLabel}
          </AppText>
        </TouchArea>
      )}
    </View>
  )
}

/**
 * The action is only as large as its small text, so the area that takes a touch reaches beyond it,
 * a little further on the right. Kept as one constant, it is the same object on each render.
 */
const HIT_SLOP = { top: 12, bottom: 12, left: 12, right: 16 } as const

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.sm,
  },
  count: { color: Colors.text.secondary },
  action: { color: Colors.primary.main, fontWeight: '600' },
})
