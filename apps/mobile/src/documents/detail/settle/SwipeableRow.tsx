import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import ReanimatedSwipeable from 'react-native-gesture-handler/ReanimatedSwipeable'
import { AppText } from '../../../ui/AppText'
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
  return (
    <View testID={testID}>
      <ReanimatedSwipeable
        key={resetKey}
        friction={1}
        overshootRight={false}
        renderRightActions={() => (
          <TouchArea
            accessibilityLabel={actionLabel}
            hitSlop={{}}
            onPress={onDelete}
            style={styles.action}
          >
            <AppText role="label" style={styles.label}>
              {actionLabel}
            </AppText>
          </TouchArea>
        )}
      >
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
      </ReanimatedSwipeable>
    </View>
  )
}

const HIT_SLOP = { top: 8, bottom: 8, left: 8, right: 8 } as const

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    backgroundColor: Colors.background.primary,
  },
  content: { flex: 1, minWidth: 0 },
  remove: { padding: Spacing.md },
  action: {
    width: 80,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.error.main,
  },
  label: { color: Colors.text.onPrimary },
})
