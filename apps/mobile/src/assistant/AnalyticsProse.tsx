/*
 * Turns a finished Markdown text into views in three steps: blocks, then parts between fences,
 * then lines with their inline marks. Tables become card lists whose columns are remapped with the
 * spec axis labels from the settings; other blocks are drawn by renderPart and renderLine.
 */
import { remapAnalyticsAxisColumns } from '@corvane/shared/ai'
import { StyleSheet, View } from 'react-native'
import { useSpecAxisLabels } from '../services/settings/specAxisLabels'
import { AppText } from '../ui/AppText'
import { Colors, Radius, Spacing } from '../ui/tokens'
import { MONO_FONT_FAMILY } from '../ui/typography'
import { MobileDataCardList } from './cards/MobileDataCardList'
import { parseInlineMarkdown } from './inlineMarkdown'
import {
  markdownTableColumns,
  markdownTableRowsToRecords,
  parseMarkdownContentBlocks,
} from './markdownBlocks'

/** A finished answer: Markdown, its tables as cards. */
export function AnalyticsProse({ text }: { readonly text: string }) {
  const axes = useSpecAxisLabels()
  return (
    <View style={styles.prose}>
      {parseMarkdownContentBlocks(text.trim()).map((block, place) =>
        block.type === 'table' ? (
          <MobileDataCardList
            // biome-ignore lint/suspicious/noArrayIndexKey: a finished text doesn't change
            key={place}
            columns={remapAnalyticsAxisColumns(markdownTableColumns(block), axes)}
            rows={markdownTableRowsToRecords(block)}
            style={styles.table}
          />
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: a finished text doesn't change
          <View key={place}>{block.text.split(FENCE).map(renderPart)}</View>
        ),
      )}
    </View>
  )
}

/** Around what stands letter by letter, as a formula does. */
const FENCE = /^[^\S\n]*```.*$/m

/**
 * Splitting at fence lines makes the parts alternate: even places are prose, odd ones code. A text
 * that starts with a fence has an empty part 0, so the count holds; without a closing fence the
 * rest is code.
 */
function renderPart(part: string, place: number) {
  if (place % 2 === 0) {
    const text = part.trim()
    return <View key={place}>{text !== '' && text.split('\n').map(renderLine)}</View>
  }
  // The split leaves the line break after the fence; only that one is removed, so the first line
  // of code keeps its indentation.
  return (
    <AppText key={place} role="label" style={styles.codeBlock}>
      {part.replace(/^\n/, '').trimEnd()}
    </AppText>
  )
}

function renderLine(line: string, place: number) {
  // '## Total' gives heading '##' and rest 'Total'; '2) Cash' gives number '2)' and rest 'Cash'.
  // '#### x' has too many marks and stays as plain text. If the pattern doesn't match at all, rest
  // is the whole line.
  const [, heading, item, number, rest = line] =
    /^\s*(?:(#{1,3})\s+|([-*+])\s+|(\d+[.)])\s+)?(.*)$/.exec(line) ?? []
  if (/^\s*(?:-{3,}|\*{3,})\s*$/.test(line)) return <View key={place} style={styles.rule} />
  if (rest.trim() === '') return <View key={place} style={styles.gap} />
  return (
    <AppText key={place} role={heading ? 'title' : 'body'} style={heading && styles.bold}>
      {item && '• '}
      {number && `${number} `}
      {parseInlineMarkdown(rest).map((part, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a finished text doesn't change
        <AppText key={index} role={heading ? 'title' : 'body'} style={styles[part.look]}>
          {part.text}
        </AppText>
      ))}
    </AppText>
  )
}

/**
 * renderLine looks up plain, bold, italic and code by a part's look, so these names have to match
 * the looks that parseInlineMarkdown gives.
 */
const styles = StyleSheet.create({
  prose: { gap: Spacing.xs },
  table: { marginVertical: Spacing.sm },
  gap: { height: Spacing.sm },
  rule: { height: 1, marginVertical: Spacing.sm, backgroundColor: Colors.border.hairlineMuted },
  plain: {},
  bold: { fontWeight: '700' },
  italic: { fontStyle: 'italic' },
  code: { fontFamily: MONO_FONT_FAMILY, backgroundColor: Colors.background.tertiary },
  codeBlock: {
    marginVertical: Spacing.sm,
    padding: Spacing.sm,
    borderRadius: Radius.medium,
    fontFamily: MONO_FONT_FAMILY,
    backgroundColor: Colors.background.tertiary,
  },
})
