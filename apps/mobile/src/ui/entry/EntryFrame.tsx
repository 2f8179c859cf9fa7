import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { KeyboardRider, useKeyboardHeight } from '../../platform/keyboard'
import { ContentDensityProvider, useContentDensityScope } from '../density/ContentDensityProvider'
import { useLayoutDimensions } from '../density/LayoutProvider'
import { contentColumn } from '../layout/contentColumn'
import { useLayoutHeight, useStickyKeyboardFooter } from '../lists/useLayoutHeight'
import { Colors } from '../tokens'
import { SIDE_COLUMN_WIDTH, useHasSideColumn } from './useHasSideColumn'
import { useVoiceFabDock } from './useVoiceFabDock'
import { useHasVoiceFabSlot, useVoiceFabSideRoom } from './VoiceFabRoom'
import { dockBelowSlot } from './voiceFabDock'

export interface EntryFrameProps {
  /** Stays above what scrolls. */
  readonly header?: ReactNode
  /** Takes the room that is left, and scrolls by itself. */
  readonly children: ReactNode
  /** The search bar, with its results above it; at the top of a side column, with the results below. */
  readonly stickyFooter?: ReactNode
  readonly isStickyFooterFocused?: boolean | undefined
  /** A `BusinessDocumentFooter` or the like, which keeps clear of the system's buttons by itself. */
  readonly footer?: ReactNode
  readonly isFooterFocused?: boolean | undefined
  /** The voice button stands in the first row of the footer, which leaves it the room. */
  readonly reportVoiceFabDock?: boolean | undefined
  readonly style?: StyleProp<ViewStyle>
}

/**
 * The frame of every screen that writes a document: what is entered, a search bar and the summary with the main
 * button. The bar that is being typed in rides on the keyboard. In a wide window both bars stand beside the lines.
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
  const hasSlot = useHasVoiceFabSlot()
  const keyboardHeight = useKeyboardHeight()
  const window = useLayoutDimensions()
  const scope = useContentDensityScope()
  const isDivided = useHasSideColumn() && Boolean(stickyFooter && footer)
  const stickyHeight = stickyFooter ? stickyBar.height : 0
  // What has been found rides on the keyboard, too, and the voice button stays above it.
  const heightBelow = Math.max(
    footer ? footerHeight : 0,
    isStickyFooterFocused ? keyboardHeight : 0,
  )
  const dockHeight = hasSlot ? dockBelowSlot(footerHeight) : heightBelow + stickyHeight
  const columnWidth = isDivided ? SIDE_COLUMN_WIDTH : window.width
  useVoiceFabDock(reportVoiceFabDock ? dockHeight : 0, hasSlot ? columnWidth : undefined)
  return (
    <View style={[styles.frame, isDivided && styles.divided, style]}>
      <View style={styles.rest}>
        {header && <View style={contentColumn}>{header}</View>}
        <View style={[styles.rest, { paddingRight: reportVoiceFabDock ? sideRoom : 0 }]}>
          {children}
        </View>
      </View>
      <ContentDensityProvider isSplitPane={isDivided || scope.isSplitPane} density={scope.override}>
        <View style={isDivided && styles.side}>
          {isDivided && <View style={styles.filling}>{stickyFooter}</View>}
          {!isDivided && stickyFooter && (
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
      </ContentDensityProvider>
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { flex: 1, backgroundColor: Colors.background.tertiary },
  divided: { flexDirection: 'row' },
  rest: { flex: 1, minHeight: 0 },
  side: {
    width: SIDE_COLUMN_WIDTH,
    borderLeftWidth: StyleSheet.hairlineWidth,
    borderLeftColor: Colors.border.light,
    backgroundColor: Colors.background.primary,
  },
  filling: { flex: 1, minHeight: 0 },
  band: { backgroundColor: Colors.background.primary },
})
