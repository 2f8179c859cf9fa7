import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Spacing } from '../../ui/tokens'

export interface ToastLayerProps {
  /** Another one for every toast. */
  readonly toastId: number
  readonly children: ReactNode
}

/** Never takes a touch: the screen below stays usable. */
export function ToastLayer({ children }: ToastLayerProps) {
  return (
    <View aria-live="polite" style={styles.layer}>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    zIndex: 9999,
    elevation: 9999,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: Spacing.lg,
    pointerEvents: 'none',
  },
})
