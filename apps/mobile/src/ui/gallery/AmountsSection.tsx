/*
 * Puts money texts of very different lengths into narrow places to show how they are fitted. The
 * first two cards run the same table of values and widths through `FittingText` in its two modes.
 * The others use `useSettlementRow`, which takes the texts of a whole row and gives back one font
 * size for it, once with fixed values and once with a field whose text changes while typing.
 */
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSettlementChromeStyles } from '../density/useDensityTokens'
import { FieldTouchArea } from '../inputs/FieldTouchArea'
import { SmartVoiceInput, type SmartVoiceInputHandle } from '../inputs/SmartVoiceInput'
import {
  SETTLEMENT_GRID_COLUMN_GAP,
  SETTLEMENT_GRID_EDGE_PADDING,
  settlementInputFixedOverhead,
} from '../settlement/fitting'
import { SettlementReadonlyValue, SettlementValueCell } from '../settlement/SettlementValueCell'
import { settlementValueStyles } from '../settlement/styles'
import { useSettlementRow } from '../settlement/useSettlementRow'
import { FittingText } from '../text/FittingText'
import { Colors, Radius, Spacing } from '../tokens'
import { GalleryCard } from './GalleryCard'

/**
 * Each value is also the React key of its row, so they must differ from one another. They range
 * from a single digit over masked and missing amounts to a name too long for any of the widths.
 */
const VALUES = [
  '¥1,299.50',
  '0',
  '¥-12345678.9',
  '--',
  '¥**',
  '一个名字特别长的客户以至于在任何一个窄小的格子里都放不下它的全称还要再写上二十几个字才能算是真正到了头',
]
/**
 * Outer widths of the wells. React Native counts padding as part of the width, so the text gets
 * less than 64, 88 or 160. They serve as keys too.
 */
const WIDTHS = [64, 88, 160]

export function AmountsSection() {
  return (
    <>
      <GalleryCard title="自适应文字：不小于最小字号">
        <FittingTable />
      </GalleryCard>
      <GalleryCard title="自适应文字：继续缩小，放不下时换行">
        <FittingTable shrinks />
      </GalleryCard>
      <GalleryCard title="结算行">
        <SettlementRow values={{ 合计: '¥0', 优惠: '¥0', 实收: '¥0' }} />
        <SettlementRow
          values={{ 合计: '¥12345678.90', 优惠: '¥345678.90', 实收: '¥12000000.00' }}
        />
        <SettlementRow
          values={{ 本单: '¥1299.5', 原欠: '¥**', 累计欠款: '--', 余额: '¥-12345678.9' }}
        />
      </GalleryCard>
      <GalleryCard title="结算行：可编辑">
        <EditableSettlement />
      </GalleryCard>
    </>
  )
}

/**
 * One flag switches shrinking and wrapping together, as the two cards show them. Six values in
 * three widths make 18 cells a table.
 */
function FittingTable({ shrinks = false }: { readonly shrinks?: boolean }) {
  return VALUES.map((value) => (
    <View key={value} style={styles.row}>
      {WIDTHS.map((width) => (
        <View key={width} style={[styles.well, { width }]}>
          <FittingText
            maxFontSize={15}
            adjustsFontSizeToFit={shrinks}
            allowWrapOnTruncation={shrinks}
            style={styles.value}
          >
            {value}
          </FittingText>
        </View>
      ))}
    </View>
  ))
}

function SettlementRow({ values }: { readonly values: Readonly<Record<string, string>> }) {
  // Cells appear in the order the labels are written in. A label that looks like a whole number
  // would break this, since JavaScript puts such keys first.
  const texts = Object.entries(values)
  // The label is the key that joins the parts: `{ 合计: '¥0' }` becomes `{ 合计: { text: '¥0' } }`,
  // and `handlersOf` is asked with the same label below. All cells share the one `fontSize`, so a
  // row never mixes sizes.
  const { fontSize, handlersOf } = useSettlementRow(
    Object.fromEntries(texts.map(([label, text]) => [label, { text }])),
  )
  return (
    <View style={styles.grid}>
      {texts.map(([label, text]) => (
        <SettlementValueCell
          key={label}
          label={label}
          measureText={text}
          handlers={handlersOf(label)}
        >
          <SettlementReadonlyValue value={text} fontSize={fontSize} />
        </SettlementValueCell>
      ))}
    </View>
  )
}

function EditableSettlement() {
  const chrome = useSettlementChromeStyles()
  const [received, setReceived] = useState('1200')
  // Lets a press on the touch area around the input focus it. It is null until the input is
  // mounted, hence the `?.` at the call.
  const field = useRef<SmartVoiceInputHandle>(null)
  // The keys here are `due` and `received`, not the labels, and `handlersOf` must be given the
  // same ones. Only the editable cell reports a fixed overhead. As `received` is state, each edit
  // hands the row a new text, and a new size would apply to both cells.
  const { fontSize, handlersOf } = useSettlementRow({
    due: { text: '¥1299.50' },
    received: { text: received, fixedOverhead: settlementInputFixedOverhead() },
  })
  // The highlight compares texts, not amounts: it is on for the initial 1200 and still on for
  // 1299.5, and goes off only at exactly 1299.50.
  return (
    <View style={styles.grid}>
      <SettlementValueCell label="应收" measureText="¥1299.50" handlers={handlersOf('due')}>
        <SettlementReadonlyValue value="¥1299.50" fontSize={fontSize} style={styles.due} />
      </SettlementValueCell>
      <SettlementValueCell
        label="实收"
        measureText={received}
        highlightLabel={received !== '1299.50'}
        highlightLabelStyle={styles.due}
        handlers={handlersOf('received')}
      >
        <View style={[settlementValueStyles.inputWrap, chrome.inputWrap]}>
          <FieldTouchArea reach={10} onPress={() => field.current?.focus()} />
          <SmartVoiceInput
            ref={field}
            mode="unstyled"
            value={received}
            onChangeText={setReceived}
            voiceFeedbackLabel="实收"
            keyboardType="decimal-pad"
            containerStyle={settlementValueStyles.inputContainer}
            inputStyle={[settlementValueStyles.cellValue, { fontSize }]}
          />
        </View>
      </SettlementValueCell>
    </View>
  )
}

/**
 * Gap and edge padding of the grid come from the constants of `settlement/fitting`. Numbers
 * written here instead would drift from that module when it changes.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: Spacing.sm },
  well: {
    flexDirection: 'row',
    padding: Spacing.xs,
    borderRadius: Radius.small,
    backgroundColor: Colors.background.tertiary,
  },
  value: { fontWeight: '600', fontVariant: ['tabular-nums'] },
  grid: {
    flexDirection: 'row',
    gap: SETTLEMENT_GRID_COLUMN_GAP,
    paddingHorizontal: SETTLEMENT_GRID_EDGE_PADDING,
  },
  due: { color: Colors.danger },
})
