/*
 * Lists the texts that report their style, in a panel over the screen. Mounting the panel turns
 * the collecting on and unmounting turns it off. Each change in the store renders the list anew,
 * sorted and with one line for each text.
 */
import { useEffect, useSyncExternalStore } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { Colors, Spacing } from '../tokens'
import {
  getTextStyleProbes,
  setTextStyleProbeCollectionEnabled,
  subscribeTextStyleProbes,
  type TextStyleProbe,
} from './textStyleProbe'

const byLabel = new Intl.Collator('zh-CN')

/** Which texts are on the screen, the largest first. */
export function ContentDensityDebugOverlay() {
  const probes = useSyncExternalStore(subscribeTextStyleProbes, getTextStyleProbes)
  useEffect(() => {
    setTextStyleProbeCollectionEnabled(true)
    return () => setTextStyleProbeCollectionEnabled(false)
  }, [])
  // Sorts a copy, since `sort` works in place and the list belongs to the store. Texts without a
  // size count as -1 and come last; equal sizes go by label.
  const largestFirst = [...probes].sort(
    (a, b) => (b.fontSize ?? -1) - (a.fontSize ?? -1) || byLabel.compare(a.label, b.label),
  )
  // With `box-none` the panel itself takes no touches, but the list in it does, so it can scroll.
  return (
    <View style={styles.panel} pointerEvents="box-none">
      <ScrollView>
        {largestFirst.map((probe) => (
          <Text key={probe.id} style={styles.line}>
            {describe(probe)}
          </Text>
        ))}
      </ScrollView>
    </View>
  )
}

function describe({ label, role, density, fontSize, lineHeight, testID }: TextStyleProbe): string {
  const words = label.replace(/\s+/g, ' ').trim()
  // 30 characters are cut to 28 and an ellipsis, while exactly 28 stay whole. A label of nothing
  // but white space gets the placeholder.
  const shown = words.length > 28 ? `${words.slice(0, 28)}…` : words || '(无文字)'
  // Absent facts are dropped before joining, so no separator is left dangling.
  const facts = [role, density, testID && `#${testID}`].filter(Boolean).join(' · ')
  const height = lineHeight === undefined ? '' : ` · lh ${lineHeight}`
  return `${fontSize ?? '?'}pt ${shown} ${facts}${height}`
}

const styles = StyleSheet.create({
  panel: {
    position: 'absolute',
    right: Spacing.sm,
    bottom: Spacing.huge,
    width: 320,
    maxHeight: 280,
    padding: Spacing.sm,
    backgroundColor: Colors.overlay.floatingDark,
  },
  line: { color: Colors.text.onPrimary, fontSize: 10 },
})
