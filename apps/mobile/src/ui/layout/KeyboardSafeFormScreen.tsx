/*
 * Lays out a form as a scrolling column with an optional footer beneath it. The footer's height is
 * known only after its layout, so it is kept in state and then feeds both the room at the end of
 * the content and the dock of the voice button.
 */
import { type ReactNode, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { KeyboardAwareScrollView } from '../../platform/keyboard'
import { useVoiceFabDock } from '../entry/useVoiceFabDock'
import { VoiceFabRoom } from '../entry/VoiceFabRoom'
import { KEYBOARD_AWARE_BOTTOM_GAP } from '../lists/keyboardBump/KeyboardAvoidanceCoordinator'
import { Colors } from '../tokens'
import { contentColumn } from './contentColumn'

interface KeyboardSafeFormScreenProps {
  readonly children: ReactNode
  /** Stays at the bottom, below what scrolls. */
  readonly footer?: ReactNode
  readonly style?: StyleProp<ViewStyle>
  readonly contentContainerStyle?: StyleProp<ViewStyle>
  readonly showsVerticalScrollIndicator?: boolean | undefined
  /** Where the voice button rests above the footer. */
  readonly reportVoiceFabDock?: boolean | undefined
}

/** A page of fields in one column. The one that is being typed in stays above the keyboard. */
export function KeyboardSafeFormScreen({
  children,
  footer,
  style,
  contentContainerStyle,
  showsVerticalScrollIndicator = false,
  reportVoiceFabDock = false,
}: KeyboardSafeFormScreenProps) {
  // Starts at 0 and keeps the last measured height even when the footer goes away, which is why
  // each use below asks first whether there is a footer.
  const [footerHeight, setFooterHeight] = useState(0)
  useVoiceFabDock(reportVoiceFabDock && footer ? footerHeight : 0)
  const { paddingBottom } = StyleSheet.flatten(contentContainerStyle) ?? {}
  // The last style in the list replaces paddingBottom, so the caller's own is read here and added
  // back: 16 with a footer of 60 gives 76. A percentage or other value that isn't a number counts
  // as 0.
  const ownPadding = typeof paddingBottom === 'number' ? paddingBottom : 0
  return (
    <View style={[styles.page, style]}>
      <KeyboardAwareScrollView
        bottomOffset={KEYBOARD_AWARE_BOTTOM_GAP}
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={showsVerticalScrollIndicator}
        style={styles.scroll}
        contentContainerStyle={[
          contentColumn,
          styles.content,
          contentContainerStyle,
          { paddingBottom: ownPadding + (footer ? footerHeight : 0) },
        ]}
      >
        {children}
      </KeyboardAwareScrollView>
      {reportVoiceFabDock && <VoiceFabRoom />}
      {footer && (
        <View
          onLayout={({ nativeEvent }) => setFooterHeight(Math.round(nativeEvent.layout.height))}
        >
          {footer}
        </View>
      )}
    </View>
  )
}

/**
 * flexGrow lets short content fill the height of the scroll view, while long content still
 * scrolls.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.background.tertiary },
  scroll: { flex: 1 },
  content: { flexGrow: 1 },
})
