import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

/** Holds what is only measured: it takes no room, no touch and no reader's notice. */
export function UnseenBox({ children }: { readonly children: ReactNode }) {
  return (
    <View aria-hidden style={styles.box}>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  box: {
    position: 'absolute',
    width: 0,
    height: 0,
    overflow: 'hidden',
    opacity: 0,
    pointerEvents: 'none',
  },
})
