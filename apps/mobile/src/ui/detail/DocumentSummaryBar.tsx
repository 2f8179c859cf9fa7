/*
 * Lays out the key figures in one of two ways, depending on how many there are. A short list
 * becomes one row of equal columns with lines between them, a longer one becomes tiles that wrap.
 * Both ways draw their figures with SummaryFigure, which takes the box style from outside and sees
 * to the text itself. An empty list renders nothing, so no empty bar is left on the page.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from '../AppText'
import { useContentDensity } from '../density/ContentDensityProvider'
import { typeRoleSize } from '../density/tables'
import { FittingText } from '../text/FittingText'
import { Colors, Radius, Spacing } from '../tokens'

export interface DocumentSummaryItem {
  /** Also tells the figure from the others of its bar. */
  readonly label: string
  readonly value: string
  readonly color?: string | undefined
}

export interface DocumentSummaryBarProps {
  readonly items: readonly DocumentSummaryItem[]
}

/** The key figures of a document. */
export function DocumentSummaryBar({ items }: DocumentSummaryBarProps) {
  if (items.length === 0) return null
  // Three figures still share a row; the fourth switches all of them to tiles.
  if (items.length > MAX_IN_ROW) {
    return (
      <View style={styles.grid}>
        {items.map((item) => (
          <SummaryFigure key={item.label} item={item} style={styles.tile} />
        ))}
      </View>
    )
  }
  // The first column gets no line at its left, so three figures are parted by two lines.
  return (
    <View style={styles.bar}>
      {items.map((item, index) => (
        <SummaryFigure
          key={item.label}
          item={item}
          style={[styles.column, index > 0 && styles.separated]}
        />
      ))}
    </View>
  )
}

function SummaryFigure(props: {
  readonly item: DocumentSummaryItem
  readonly style: StyleProp<ViewStyle>
}) {
  const { label, value, color = Colors.text.primary } = props.item
  // The upper bound follows the density, the lower one is 55 percent of it but at least 10. A
  // maximum of 20 gives 11; a maximum of 16 gives 8.8, rounded to 9 and then raised to 10.
  const maxFont = typeRoleSize(useContentDensity(), 'numeric')
  return (
    <View style={props.style}>
      <AppText role="label" numberOfLines={1} style={styles.label}>
        {label}
      </AppText>
      <FittingText
        maxFontSize={maxFont}
        minFontSize={Math.max(10, Math.round(maxFont * 0.55))}
        adjustsFontSizeToFit
        allowWrapOnTruncation
        containerStyle={styles.value}
        style={[styles.valueText, { color }]}
      >
        {value}
      </FittingText>
    </View>
  )
}

/**
 * Stands below the component that reads it, which works because it is read only on rendering,
 * after the module has loaded.
 */
const MAX_IN_ROW = 3

/**
 * Two tiles of 46 percent leave 8 percent for the gap and a third one wraps. Tiles grow to fill
 * their line, so with five figures the last one takes a whole line.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    paddingVertical: Spacing.md,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.tertiary,
  },
  column: { flex: 1, minWidth: 0, alignItems: 'center', paddingHorizontal: Spacing.sm },
  separated: { borderLeftWidth: 1, borderLeftColor: Colors.border.light },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: Spacing.md },
  tile: {
    flexGrow: 1,
    flexBasis: '46%',
    minWidth: 0,
    alignItems: 'center',
    padding: Spacing.md,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.primary,
  },
  label: { marginBottom: 6, color: Colors.text.tertiary },
  // As high as its text; by itself it would share the height of the column.
  value: { flexGrow: 0, flexShrink: 0, flexBasis: 'auto', width: '100%' },
  valueText: { fontVariant: ['tabular-nums'], textAlign: 'center' },
})
