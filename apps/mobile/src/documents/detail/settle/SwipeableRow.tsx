/*
 * Wraps any content in a row that can be removed by a swipe or by the cross at its right end. Both
 * ways share one onDelete and one label. The row does not hide itself: that is up to the parent.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { SwipeToDelete } from '../../../ui/containers/SwipeToDelete'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../../ui/tokens'

export interface SwipeableRowProps {
  readonly onDelete: () => void
  readonly actionLabel: string
  /** Another one closes the row. */
  readonly resetKey: string
  readonly testID: string
  readonly children: ReactNode
}

/** Swiped to the left, it shows its action; a mouse finds the same at its right end. */
export function SwipeableRow({
  onDelete,
  actionLabel,
  resetKey,
  testID,
  children,
}: SwipeableRowProps) {
  // As the key of SwipeToDelete, resetKey makes React mount a fresh one when it changes, which
  // drops the swiped-open state.
  return (
    <View testID={testID}>
      <SwipeToDelete key={resetKey} label={actionLabel} onDelete={onDelete}>
        <View style={styles.row}>
          <View style={styles.content}>{children}</View>
          <TouchArea
            accessibilityLabel={actionLabel}
            hitSlop={HIT_SLOP}
            onPress={onDelete}
            style={styles.remove}
          >
            <AppIcon name="Close" size={18} color={Colors.text.tertiary} />
          </TouchArea>
        </View>
      </SwipeToDelete>
    </View>
  )
}

/**
 * Adds 8 on each side of the cross, so 16 to the width and height that react to a press, without
 * moving the layout.
 */
const HIT_SLOP = { top: 8, bottom: 8, left: 8, right: 8 } as const

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  content: { flex: 1, minWidth: 0 },
  remove: { padding: Spacing.md },
})
