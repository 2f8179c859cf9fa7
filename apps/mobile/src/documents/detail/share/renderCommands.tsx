/*
 * Turns print commands into React Native views, so a receipt can be shown as it would be printed.
 * `prepareTicketCommands` first takes out separators and captions that a picture doesn't need,
 * then each remaining command is drawn according to its type. Text and cells ignore the system's
 * font scaling, because cell sizes are worked out for a ticket of fixed width and larger letters
 * would break that fit.
 */
import type { ReactElement } from 'react'
import { Platform, StyleSheet, Text, View } from 'react-native'
import QRCode from 'react-native-qrcode-svg'
import type {
  PrintCell,
  PrintCommand,
  QrCodeRowCommand,
  TableRowCommand,
  TextCommand,
} from '../../../printing/paper/commands'
import { BASE_FONT_SIZE, fitCellFontSize } from './textFit'
import { prepareTicketCommands } from './ticketRows'

/** The steps of a receipt as views, from top to bottom. They look the same on every device. */
export function renderCommands(commands: readonly PrintCommand[]): readonly ReactElement[] {
  return prepareTicketCommands(commands).flatMap((command, index) => {
    // Counted after the preparation, so dropped commands leave no gaps in the keys.
    const key = String(index)
    switch (command.type) {
      case 'text':
        return <TicketText key={key} {...command} />
      case 'table-row':
        return <TableRow key={key} {...command} />
      case 'line':
        return <View key={key} style={command.char === '=' ? styles.strongLine : styles.line} />
      case 'feed':
        // A feed of 0 lines, or without a number, still counts as one: 12 high, where 3 lines give
        // 36.
        return <View key={key} style={{ height: (command.lines || 1) * FEED_HEIGHT }} />
      case 'qrcode':
        return (
          <View key={key} style={styles.qrCode}>
            <QRCode value={command.data} size={qrSize(command.size)} />
          </View>
        )
      case 'qrcode-row':
        return <QrCodeRow key={key} {...command} />
      // `flatMap` flattens the empty array away, so a command with no picture leaves no trace.
      default:
        return []
    }
  })
}

function TicketText({ content, align = 'left', bold, width = 1 }: TextCommand) {
  // Later entries win: wide text takes its size of 24 over the base size from `text`.
  const look = [styles.text, width > 1 && styles.wideText, bold && styles.bold]
  // Just one line break at the end is removed, as it would add an empty line to the block. Breaks
  // before it stay.
  return (
    <Text allowFontScaling={false} style={[look, { textAlign: align }]}>
      {content.replace(/\n$/, '')}
    </Text>
  )
}

function TableRow({ cells, variant, bold }: TableRowCommand) {
  const isTwoColumns = variant === 'spaced' && cells.length === 2
  // Flex values become parts of the whole: 2, 1 and 1 give 50%, 25% and 25%. Two spaced columns
  // get half each whatever their flex. The 1 guards against dividing by zero when all flex values
  // are 0.
  const total = cells.reduce((sum, { flex }) => sum + flex, 0) || 1
  const shareOf = ({ flex }: PrintCell) => (isTwoColumns ? 1 / 2 : flex / total)
  // The first column keeps its size and wraps. Later ones shrink to fit unless they prefer
  // wrapping: at a quarter of the row, 15 columns of text come down from 12 to 10.
  return (
    <View style={styles.row}>
      {cells.map((cell, index) => (
        <Text
          // biome-ignore lint/suspicious/noArrayIndexKey: the columns of a row never move
          key={index}
          allowFontScaling={false}
          style={[
            styles.cell,
            { width: `${shareOf(cell) * 100}%`, textAlign: cell.align ?? 'left' },
            bold && styles.bold,
            variant === 'bordered' && styles.bordered,
            index > 0 &&
              !cell.preferWrap && { fontSize: fitCellFontSize(cell.text, shareOf(cell)) },
          ]}
        >
          {cell.text}
        </Text>
      ))}
    </View>
  )
}

function QrCodeRow({ left, right, leftLabel, rightLabel, size }: QrCodeRowCommand) {
  const codes = [
    { data: left, label: leftLabel },
    { data: right, label: rightLabel },
  ]
  // Each label is drawn over its own code here. The preparation drops text standing right before
  // such a row, so captions don't appear twice.
  return (
    <View style={styles.qrRow}>
      {codes.map(({ data, label }) => (
        <View key={data} style={styles.qrCode}>
          {label && <TicketText type="text" content={label} align="center" />}
          <QRCode value={data} size={qrSize(size)} />
        </View>
      ))}
    </View>
  )
}

/**
 * Without a size the code is 96 wide (6 × 16). Sizes below 5 are raised to 80.
 */
function qrSize(modules = 6): number {
  return Math.max(80, modules * 16)
}

/** Browsers draw a picture's letters by themselves, in the right places only if the font is named. */
const FONT =
  Platform.OS === 'web'
    ? { fontFamily: 'PingFang SC, Microsoft YaHei, Noto Sans CJK SC, Roboto, sans-serif' }
    : {}
const FEED_HEIGHT = 12
const RULE = '#9CA3AF'

const styles = StyleSheet.create({
  text: { ...FONT, color: '#000000', fontSize: BASE_FONT_SIZE, lineHeight: 16 },
  wideText: { fontSize: 24, lineHeight: 33.6 },
  bold: { fontWeight: '700' },
  row: { flexDirection: 'row' },
  cell: {
    ...FONT,
    paddingVertical: 2,
    paddingRight: 4,
    color: '#000000',
    fontSize: BASE_FONT_SIZE,
    lineHeight: 16,
  },
  bordered: { paddingHorizontal: 6, borderWidth: 0.5, borderColor: RULE },
  line: { height: 0.5, marginVertical: 4, backgroundColor: RULE },
  strongLine: { height: 1, marginVertical: 4, backgroundColor: '#4B5563' },
  qrCode: { alignItems: 'center', gap: 4, marginVertical: 4 },
  qrRow: { flexDirection: 'row', justifyContent: 'space-evenly' },
})
