/*
 * Turns a table into labelled lines on cards. Up to two columns share one card with a line for
 * each row; wider tables get a card for each row, titled by the first column, or by the first two
 * if the first is a rank. MetricsCard builds its comparisons from the same DataCard and DetailRow.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors, Radius, Spacing } from '../../ui/tokens'

export interface DataColumn {
  readonly key: string
  readonly label: string
}

/**
 * A cell may be absent, null or empty; cellText shows a dash for all three.
 */
export type DataRow = Readonly<Record<string, string | number | null | undefined>>

export interface MobileDataCardListProps {
  readonly columns: readonly DataColumn[]
  readonly rows: readonly DataRow[]
  readonly style?: StyleProp<ViewStyle>
}

/** A table for a phone: a card for each row, or one card for all rows where there are at most two columns. */
export function MobileDataCardList({ columns, rows, style }: MobileDataCardListProps) {
  const [first, second] = columns
  if (!first || rows.length === 0) return null
  // With two columns the first cell becomes the label and the second the value, so a row of '衬衫'
  // and 3 reads '衬衫 3' and the column labels are not shown. A single column puts its own label
  // before each cell.
  if (columns.length <= 2) {
    return (
      <View style={[styles.card, style]}>
        {rows.map((row, place) => (
          <DetailRow
            // biome-ignore lint/suspicious/noArrayIndexKey: rows of an answer never change their place
            key={place}
            label={second ? cellText(row, first) : first.label}
            value={cellText(row, second ?? first)}
          />
        ))}
      </View>
    )
  }
  // At least three columns are left here, so a title made of two still leaves one for the lines
  // below it.
  const isRanked = isRankColumn(first) && second !== undefined
  // A bare rank says little as a title, so rank 1 and the name '衬衫' become '1 · 衬衫'. The slice
  // below skips as many columns as the title has used.
  const titleOf = (row: DataRow) =>
    isRanked ? `${cellText(row, first)} · ${cellText(row, second)}` : cellText(row, first)
  return (
    <View style={[styles.stack, style]}>
      {rows.map((row, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: rows of an answer never change their place
        <DataCard key={place} title={titleOf(row)}>
          {columns.slice(isRanked ? 2 : 1).map((column) => (
            <DetailRow key={column.key} label={column.label} value={cellText(row, column)} />
          ))}
        </DataCard>
      ))}
    </View>
  )
}

export function DataCard({
  title,
  children,
}: {
  readonly title: string
  readonly children: ReactNode
}) {
  return (
    <View style={styles.card}>
      <AppText role="body" style={styles.title}>
        {title}
      </AppText>
      {children}
    </View>
  )
}

export function DetailRow({
  label,
  value,
  color = Colors.text.primary,
}: {
  readonly label: string
  readonly value: string
  readonly color?: string | undefined
}) {
  return (
    <View style={styles.row}>
      <AppText role="meta" style={styles.label}>
        {label}
      </AppText>
      <AppText role="body" style={[styles.value, { color }]}>
        {value}
      </AppText>
    </View>
  )
}

/**
 * Either test is enough, and both match anywhere in the text: a key such as rowIndex counts as
 * well.
 */
function isRankColumn({ key, label }: DataColumn): boolean {
  return /排名|排行|rank/i.test(label) || /rank|index/i.test(key)
}

function cellText(row: DataRow, { key }: DataColumn): string {
  const value = row[key]
  // Compares with each empty value by name because 0 is a figure: a plain truth test would show it
  // as a dash.
  return value === undefined || value === null || value === '' ? '—' : String(value)
}

/**
 * In a row the value keeps its width, up to 70% of the line, and the label gives way.
 */
const styles = StyleSheet.create({
  stack: { gap: Spacing.sm },
  card: {
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: Colors.border.light,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.primary,
  },
  title: { marginBottom: 6, fontWeight: '700' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    paddingVertical: 3,
  },
  label: { flexShrink: 1, color: Colors.text.secondary },
  value: { flexShrink: 0, maxWidth: '70%', textAlign: 'right', fontVariant: ['tabular-nums'] },
})
