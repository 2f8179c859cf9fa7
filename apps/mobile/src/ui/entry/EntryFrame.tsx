import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { KeyboardRider } from '../../platform/keyboard'
import { contentColumn } from '../layout/contentColumn'
import { useLayoutHeight, useStickyKeyboardFooter } from '../lists/useLayoutHeight'
import { Colors } from '../tokens'
import { useVoiceFabDock } from './useVoiceFabDock'
import { VoiceFabRoom } from './VoiceFabRoom'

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
  const dockHeight = (footer ? footerHeight : 0) + (stickyFooter ? stickyBar.height : 0)
  useVoiceFabDock(reportVoiceFabDock ? dockHeight : 0)
  return (
    <View style={[styles.frame, style]}>
      {header && <View style={contentColumn}>{header}</View>}
      <View style={styles.rest}>{children}</View>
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
