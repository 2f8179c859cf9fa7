import { useEffect, useId, useSyncExternalStore } from 'react'
import { type StyleProp, StyleSheet, type TextStyle } from 'react-native'
import type { ContentDensity } from './density'
import type { TypeRole } from './tables'
import {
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

/** Costs a text nothing but a check while collecting is off, as it always is outside development. */
export function useTextStyleProbeRegistration(text: ProbedText): void {
  const id = useId()
  useEffect(() => {
    if (!isTextStyleProbeCollectionEnabled()) return
    const { children, role, density, style, testID } = text
    const { fontSize, lineHeight } = StyleSheet.flatten(style) ?? {}
    const label = extractTextLabel(children)
    registerTextStyleProbe({ id, label, role, density, fontSize, lineHeight, testID })
  })
  useEffect(() => () => unregisterTextStyleProbe(id), [id])
}
