import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { KeyboardRider, useKeyboardHeight } from '../../platform/keyboard'
import { contentColumn } from '../layout/contentColumn'
import { useLayoutHeight, useStickyKeyboardFooter } from '../lists/useLayoutHeight'
import { Colors } from '../tokens'
import { useVoiceFabDock } from './useVoiceFabDock'
import { useVoiceFabSideRoom, VoiceFabRoom } from './VoiceFabRoom'

export interface EntryFrameProps {
  /** Stays above what scrolls. */
  readonly header?: ReactNode
  /** Takes the room that is left, and scrolls by itself. */
  readonly children: ReactNode
  /** The search bar, with its results above it. */
  readonly stickyFooter?: ReactNode
  readonly isStickyFooterFocused?: boolean | undefined
  /** A `BusinessDocumentFooter` or the like, which keeps clear of the system's buttons by itself. */
  readonly footer?: ReactNode
  readonly isFooterFocused?: boolean | undefined
  /** Where the voice button rests above the bars. */
  readonly reportVoiceFabDock?: boolean | undefined
  readonly style?: StyleProp<ViewStyle>
}

/**
 * The frame of every screen that writes a document: what is entered, a search bar and the summary with the main
 * button. The bar that is being typed in rides on the keyboard.
 */
export function EntryFrame({
  header,
  children,
  stickyFooter,
  isStickyFooterFocused = false,
  footer,
  isFooterFocused = false,
  reportVoiceFabDock = false,
  style,
}: EntryFrameProps) {
  const { footerHeight, handleFooterLayout, stickyFooterOffset } = useStickyKeyboardFooter()
  const stickyBar = useLayoutHeight()
  const sideRoom = useVoiceFabSideRoom()
  const keyboardHeight = useKeyboardHeight()
  const stickyHeight = stickyFooter ? stickyBar.height : 0
  // What has been found rides on the keyboard, too, and the voice button stays above it.
  const heightBelow = Math.max(
    footer ? footerHeight : 0,
    isStickyFooterFocused ? keyboardHeight : 0,
  )
  const dockHeight = heightBelow + stickyHeight
  useVoiceFabDock(reportVoiceFabDock ? dockHeight : 0)
  return (
    <View style={[styles.frame, style]}>
      {header && <View style={contentColumn}>{header}</View>}
      <View style={[styles.rest, { paddingRight: reportVoiceFabDock ? sideRoom : 0 }]}>
        {children}
      </View>
      {reportVoiceFabDock && <VoiceFabRoom />}
      {stickyFooter && (
        <KeyboardRider
          isRiding={isStickyFooterFocused}
          heightBelow={footer ? stickyFooterOffset.opened : 0}
          onLayout={stickyBar.handleLayout}
        >
          <View style={styles.band}>
            <View style={contentColumn}>{stickyFooter}</View>
          </View>
        </KeyboardRider>
      )}
      {footer && (
        <KeyboardRider isRiding={isFooterFocused} onLayout={handleFooterLayout}>
          {footer}
        </KeyboardRider>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { flex: 1, backgroundColor: Colors.background.tertiary },
  rest: { flex: 1, minHeight: 0 },
  band: { backgroundColor: Colors.background.primary },
})
