/*
 * Shows a titled panel with a scrolling body, fixed to the top or the bottom of the view that
 * holds it. The caller owns the visible flag: the close button and the back handler merely call
 * onClose, and the panel goes once the caller clears the flag. Its anchor and height limit come
 * from placePanel, which is fed with the window, the insets and the keyboard on each render, so
 * the panel follows the keyboard. FocusLoop surrounds it to keep the keyboard focus inside.
 */
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import Animated, { SlideInDown, SlideInUp, SlideOutDown, SlideOutUp } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { AppText } from '../AppText'
import { CloseButton } from '../containers/CloseButton'
import { heading } from '../heading'
import { FocusLoop } from '../services/FocusLoop'
import { useBackHandler } from '../services/useBackHandler'
import { useWindowWithKeyboard } from '../services/useWindowWithKeyboard'
import { Colors, Radius, Shadows, Spacing } from '../tokens'
import { placePanel } from './panelRoom'

export interface InlinePanelProps {
  readonly visible: boolean
  readonly onClose: () => void
  readonly title: string
  readonly children: ReactNode
  /** Drops down below a bar, or rises above one. */
  readonly direction?: 'down' | 'up' | undefined
  /**
   * Counts only for a panel that rises; the height of the keyboard is added to it.
   */
  readonly bottomOffset?: number | undefined
  /**
   * Counts only for a panel that drops down; the top inset is added unless includeTopInset is
   * false.
   */
  readonly topOffset?: number | undefined
  /**
   * An upper limit, which placePanel lowers when room is short, though not below 160 unless the
   * limit itself is smaller.
   */
  readonly maxHeight?: number | undefined
  readonly includeTopInset?: boolean | undefined
  readonly testID?: string | undefined
}

/** Floats over the view that holds it, clear of the keyboard. */
export function InlinePanel({
  visible,
  onClose,
  title,
  children,
  direction = 'down',
  bottomOffset = 60,
  topOffset = 0,
  maxHeight = 380,
  includeTopInset = true,
  testID,
}: InlinePanelProps) {
  const { height: windowHeight, keyboardHeight } = useWindowWithKeyboard()
  const { top: topInset, bottom: bottomInset } = useSafeAreaInsets()
  // Called before the early return, so that the order of hooks stays the same whether the panel
  // shows or not. Returning true marks the press as handled.
  useBackHandler(visible, () => {
    onClose()
    return true
  })
  if (!visible) return null
  const place = placePanel(
    { direction, topOffset, bottomOffset, maxHeight, includeTopInset },
    { windowHeight, topInset, bottomInset, keyboardHeight },
  )
  // Only one edge is fixed, so the panel grows away from it with its content. A rising panel with
  // an offset of 60 and a keyboard of 300 has its bottom at 360.
  const edge = direction === 'up' ? { bottom: place.anchor } : { top: place.anchor }
  return (
    <FocusLoop>
      <Animated.View
        {...MOTIONS[direction]}
        accessibilityViewIsModal
        role="dialog"
        aria-label={title}
        tabIndex={-1}
        testID={testID}
        style={[styles.panel, edge, { maxHeight: place.maxHeight }]}
      >
        <View style={styles.clip}>
          <View style={styles.header}>
            <AppText role="body" {...heading(2)} style={styles.title}>
              {title}
            </AppText>
            <CloseButton onPress={onClose} />
          </View>
          <ScrollView
            bounces={false}
            showsVerticalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
          >
            {children}
          </ScrollView>
        </View>
      </Animated.View>
    </FocusLoop>
  )
}

const MOTIONS = {
  up: { entering: SlideInUp.duration(300), exiting: SlideOutDown.duration(250) },
  down: { entering: SlideInDown.duration(300), exiting: SlideOutUp.duration(250) },
}

/**
 * The clip box may shrink, which holds a long body within the height limit and lets it scroll. The
 * outline width of 0 hides the focus ring when the panel itself takes the focus.
 */
const styles = StyleSheet.create({
  panel: {
    position: 'absolute',
    left: Spacing.sm,
    right: Spacing.sm,
    zIndex: 1000,
    borderRadius: Radius.card,
    outlineStyle: 'solid',
    outlineWidth: 0,
    backgroundColor: Colors.background.primary,
    ...Shadows.floating,
  },
  // Clipped here: a surface that clips loses its shadow on iOS.
  clip: { flexShrink: 1, borderRadius: Radius.card, overflow: 'hidden' },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.border.light,
  },
  title: { flexShrink: 1, fontWeight: '700' },
})
