/*
 * Replaces the bottom inset for its children and draws a matching bar when system buttons are to
 * be shown. The bar comes after the children and so lies over them.
 */
import { type ReactNode, useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context'
import { Colors } from '../tokens'

const HEIGHT = 48

/** Lays the bar of a phone with three system buttons over the lower end of the children. */
export function SystemButtons(props: { readonly isShown: boolean; readonly children: ReactNode }) {
  const insets = useSafeAreaInsets()
  // The height replaces the phone's own inset and isn't added to it.
  const bottom = props.isShown ? HEIGHT : insets.bottom
  // Keeps one object until an inset changes; a new one would re-render each reader of the context.
  const shownInsets = useMemo(() => ({ ...insets, bottom }), [insets, bottom])
  return (
    <SafeAreaInsetsContext value={shownInsets}>
      {props.children}
      {props.isShown && <View style={styles.bar} />}
    </SafeAreaInsetsContext>
  )
}

const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    height: HEIGHT,
    backgroundColor: Colors.overlay.backdropDefault,
  },
})
