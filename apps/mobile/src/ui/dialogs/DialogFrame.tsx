import type { ReactNode } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useWindowWithKeyboard } from '../services/useWindowWithKeyboard'
import { Colors, Shadows, Spacing } from '../tokens'
import { DialogHeader, type DialogHeaderVariant } from './DialogHeader'
import {
  computeKeyboardSafeDialogMetrics,
  type DialogPlacement,
  type DialogPosition,
  type DialogSurroundings,
} from './metrics'

export interface DialogFrameProps {
  readonly title: string
  /** Asked for by the backdrop, the close button and Back. The caller then hides the dialog. */
  readonly onDismiss: () => void
  readonly children: ReactNode
  readonly actions?: ReactNode
  readonly placement?: DialogPlacement | undefined
  readonly avoidKeyboard?: boolean | undefined
  readonly topOffset?: number | undefined
  readonly bottomOffset?: number | undefined
  readonly fixedHeight?: number | undefined
  readonly headerVariant?: DialogHeaderVariant | undefined
  /**
   * The body scrolls by itself, as a recycled list below a search field does. It reaches to the card's edges, and a
   * list in it says how high it would be in full: it gets that as far as there is room.
   */
  readonly ownsScroll?: boolean | undefined
  /** "none" in an element that is the dialog already. */
  readonly role?: 'dialog' | 'none' | undefined
  readonly hasCloseButton?: boolean | undefined
  /** For a dialog that only tells something: scanned goods close it, and Enter unless one of its buttons has the focus. */
  readonly givesWay?: boolean | undefined
  /** A tap beside the card does nothing: what it says is told only once. */
  readonly ignoresBackdrop?: boolean | undefined
  readonly testID?: string | undefined
}

/** The card of a dialog over its backdrop. It follows the window and the keyboard, so that its buttons stay in sight. */
export function DialogFrame({
  title,
  onDismiss,
  children,
  actions,
  placement = 'center',
  avoidKeyboard = true,
  topOffset = 12,
  bottomOffset = 0,
  fixedHeight,
  headerVariant = 'default',
  ownsScroll = false,
  role = 'dialog',
  hasCloseButton = true,
  givesWay = false,
  ignoresBackdrop = false,
  testID = 'keyboard-safe-dialog',
}: DialogFrameProps) {
  const { keyboardHeight, ...window } = useWindowWithKeyboard()
  const insets = useSafeAreaInsets()
  const surroundings = { window, insets, keyboardHeight: avoidKeyboard ? keyboardHeight : 0 }
  // Clear of the window's edge and the system's buttons, also where the caller keeps no room below.
  const roomBelow = Math.max(bottomOffset, insets.bottom, Spacing.md)
  const position = { placement, topOffset, bottomOffset: roomBelow }
  const { dialogWidth, dialogMaxHeight } = computeKeyboardSafeDialogMetrics(surroundings, position)
  const isFilled = fixedHeight !== undefined
  const height = isFilled ? { height: fixedHeight } : { maxHeight: dialogMaxHeight }
  const isBar = headerVariant === 'bar'
  return (
    <View style={[styles.overlay, styles[placement], overlayPadding(surroundings, position)]}>
      <Pressable
        accessible={false}
        tabIndex={-1}
        onPress={ignoresBackdrop ? undefined : onDismiss}
        style={styles.backdrop}
        testID="keyboard-safe-dialog-backdrop"
      />
      <View
        {...(role === 'dialog' && { role, 'aria-modal': true, 'aria-label': title })}
        tabIndex={-1}
        {...(givesWay && onEnter(onDismiss))}
        testID={testID}
        style={[styles.card, { width: dialogWidth }, height]}
      >
        <View style={[styles.clip, isFilled && styles.fill]}>
          <DialogHeader
            title={title}
            variant={headerVariant}
            onClose={hasCloseButton ? onDismiss : undefined}
          />
          {ownsScroll ? (
            <View style={styles.list}>{children}</View>
          ) : (
            <ScrollView
              bounces={false}
              keyboardShouldPersistTaps="handled"
              showsVerticalScrollIndicator={false}
              style={[styles.body, isFilled && styles.fill]}
              contentContainerStyle={[styles.bodyContent, isBar && styles.barBodyContent]}
            >
              {children}
            </ScrollView>
          )}
          {actions && <View style={[styles.actions, isBar && styles.barActions]}>{actions}</View>}
        </View>
      </View>
    </View>
  )
}

interface KeyPress {
  readonly target: unknown
  readonly currentTarget: unknown
  readonly nativeEvent: { readonly key: string; readonly repeat?: boolean }
}

/** Views have it, and their types don't yet. The Enter that opened the dialog may still be held. */
function onEnter(run: () => void) {
  return {
    onKeyDown: ({ target, currentTarget, nativeEvent }: KeyPress) => {
      const { key, repeat } = nativeEvent
      if (target === currentTarget && key === 'Enter' && !repeat) run()
    },
  }
}

function overlayPadding(
  { insets, keyboardHeight }: DialogSurroundings,
  { placement, topOffset = 0, bottomOffset = 0 }: DialogPosition,
) {
  const top = Math.max(insets.top, 20)
  const bottom = placement === 'bottom' ? bottomOffset : Math.max(insets.bottom, 20)
  return {
    paddingTop: placement === 'top' ? top + topOffset : top,
    paddingBottom: bottom + keyboardHeight,
  }
}

const CORNER = 18

const styles = StyleSheet.create({
  overlay: { flex: 1, alignItems: 'center', paddingHorizontal: Spacing.xl },
  center: { justifyContent: 'center' },
  top: { justifyContent: 'flex-start' },
  bottom: { justifyContent: 'flex-end' },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: Colors.overlay.backdropSoft },
  card: {
    borderRadius: CORNER,
    outlineStyle: 'solid',
    outlineWidth: 0,
    backgroundColor: Colors.background.primary,
    ...Shadows.floating,
  },
  // Within the card: a view that clips its content loses its own shadow.
  clip: { flexShrink: 1, overflow: 'hidden', borderRadius: CORNER },
  fill: { flexGrow: 1 },
  body: { flexGrow: 0, flexShrink: 1 },
  list: { flexShrink: 1 },
  bodyContent: { paddingHorizontal: 20, paddingBottom: Spacing.md },
  barBodyContent: { paddingTop: Spacing.lg },
  actions: {
    flexDirection: 'row',
    justifyContent: 'flex-end',
    gap: Spacing.sm,
    paddingHorizontal: 20,
    paddingTop: Spacing.sm,
    paddingBottom: Spacing.lg,
  },
  barActions: {
    paddingTop: Spacing.sm,
    paddingBottom: Spacing.sm,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: Colors.border.light,
    backgroundColor: Colors.background.secondary,
  },
})
