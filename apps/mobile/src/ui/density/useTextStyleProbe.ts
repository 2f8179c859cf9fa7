/*
 * Reports each drawn text with its role, density and flattened size to the probe store, and tells
 * components whether that store is collecting. The choice between the real hook and the empty one
 * is made once, at loading, so the order of hooks in a component stays the same.
 */
import { useEffect, useId, useSyncExternalStore } from 'react'
import { type StyleProp, StyleSheet, type TextStyle } from 'react-native'
import type { ContentDensity } from './density'
import type { TypeRole } from './tables'
import {
  ENABLE_CONTENT_DENSITY_DEBUG_OVERLAY,
  extractTextLabel,
  isTextStyleProbeCollectionEnabled,
  registerTextStyleProbe,
  subscribeTextStyleProbeEnabled,
  unregisterTextStyleProbe,
} from './textStyleProbe'

export function useTextStyleProbeCollectionEnabled(): boolean {
  return useSyncExternalStore(
    subscribeTextStyleProbeEnabled,
    isTextStyleProbeCollectionEnabled,
    isTextStyleProbeCollectionEnabled,
  )
}

export interface ProbedText {
  readonly children: unknown
  readonly role: TypeRole
  readonly density: ContentDensity
  readonly style: StyleProp<TextStyle>
  readonly testID?: string | undefined
}

/** Every text calls it, so it does nothing at all unless the sizes are being looked at. */
export const useTextStyleProbeRegistration: (text: ProbedText) => void =
  ENABLE_CONTENT_DENSITY_DEBUG_OVERLAY ? useRegistration : () => undefined

function useRegistration(text: ProbedText): void {
  const id = useId()
  // Without a dependency list it runs after each draw; the store is keyed by id, so a new report
  // replaces the last one.
  useEffect(() => {
    const { children, role, density, style, testID } = text
    const { fontSize, lineHeight } = StyleSheet.flatten(style) ?? {}
    const label = extractTextLabel(children)
    registerTextStyleProbe({ id, label, role, density, fontSize, lineHeight, testID })
  })
  // Kept apart so that the entry is removed on unmount and not between two draws.
  useEffect(() => () => unregisterTextStyleProbe(id), [id])
}
