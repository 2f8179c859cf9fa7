/*
 * Shows a rank as a coloured square for 1 to 3 and as a plain muted number for the rest.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors } from '../../ui/tokens'

/** The first three stand out. */
export function RankBadge({ rank }: { readonly rank: number }) {
  // Ranks from 4 on find no entry, and neither would 0. The undefined in the table's type makes
  // the compiler insist on the check below.
  const medal = MEDALS[rank]
  if (!medal) {
    return (
      <AppText role="body" style={styles.plain}>
        {rank}
      </AppText>
    )
  }
  return (
    <View style={[styles.badge, { backgroundColor: medal.background }]}>
      <AppText compact role="label" style={[styles.number, { color: medal.text }]}>
        {rank}
      </AppText>
    </View>
  )
}

const { rankGold, rankSilver, rankBronze } = Colors.misc

/**
 * Keyed by the rank itself, counted from 1. A caller that passes a list index has to add 1, or the
 * first row gets no medal.
 */
const MEDALS: Readonly<
  Record<number, { readonly background: string; readonly text: string } | undefined>
> = {
  1: { background: rankGold, text: Colors.text.onPrimary },
  2: { background: rankSilver, text: Colors.text.primary },
  3: { background: rankBronze, text: Colors.text.onPrimary },
}

const styles = StyleSheet.create({
  badge: {
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 6,
  },
  number: { fontWeight: '700' },
  plain: { color: Colors.text.tertiary, fontWeight: '600' },
})
