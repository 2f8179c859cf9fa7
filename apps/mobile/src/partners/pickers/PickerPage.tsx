/*
 * Lays out a full-screen page with a header bar, in which a close button sits left of a centred
 * title, and puts the caller's content below. It knows nothing of what is being picked: closing is
 * left to the caller, and the only thing it tracks is the keyboard's height.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { SafeAreaView } from 'react-native-safe-area-context'
import { AppText } from '../../ui/AppText'
import { TouchArea } from '../../ui/containers/TouchArea'
import { APP_HEADER_HEIGHT } from '../../ui/header/CustomHeader'
import { heading } from '../../ui/heading'
import { AppIcon } from '../../ui/icons/AppIcon'
import { useWindowWithKeyboard } from '../../ui/services/useWindowWithKeyboard'
import { Colors, Spacing } from '../../ui/tokens'

/** Fills the screen above the keyboard, with a way out at the left of its title. */
export function PickerPage({
  title,
  onClose,
  children,
}: {
  readonly title: string
  readonly onClose: () => void
  /**
   * Laid out in the page's column, so content that should fill the rest of the height has to
   * stretch itself.
   */
  readonly children: ReactNode
}) {
  // Becomes the bottom padding, which ends the content above the keyboard instead of behind it.
  const { keyboardHeight } = useWindowWithKeyboard()
  return (
    <SafeAreaView
      edges={['top', 'bottom']}
      style={[styles.page, { paddingBottom: keyboardHeight }]}
    >
      <View style={styles.header}>
        <TouchArea
          accessibilityLabel="关闭"
          hitSlop={HIT_SLOP}
          onPress={onClose}
          style={styles.side}
        >
          <AppIcon name="Close" color={Colors.text.primary} />
        </TouchArea>
        <AppText role="title" {...heading(1)} numberOfLines={1} style={styles.title}>
          {title}
        </AppText>
        <View style={styles.side} />
      </View>
      {children}
    </SafeAreaView>
  )
}

/**
 * Adds 4 on each side of the 40 by 40 button, which makes a touch area of 48 by 48.
 */
const HIT_SLOP = { top: 4, bottom: 4, left: 4, right: 4 } as const

/**
 * `side` is used twice, for the button and for an empty view at the right. Their equal widths keep
 * the title in the middle of the screen.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.background.primary },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    height: APP_HEADER_HEIGHT,
    paddingHorizontal: Spacing.sm,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.border.light,
  },
  side: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center' },
  title: { flex: 1, fontWeight: '600', textAlign: 'center' },
})
