/*
 * Lets the user tick the lines of a sale that are coming back and passes them to the caller. The
 * dialog holds the ticks as a set of line ids; each row draws itself from its line and reports a
 * press, which toggles its id. Choosing nothing means everything, and the confirm button's label
 * says which of the two will happen.
 */
import {
  buildProductPrimaryDisplay,
  formatScreenQty,
  formatVisibleSkuSpecText,
} from '@corvane/shared/catalog'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { LineLeft } from '../../../screenData/details/returnsOfSale'
import { AppText } from '../../../ui/AppText'
import { DialogActions } from '../../../ui/dialogs/DialogActions'
import { KeyboardSafeDialog } from '../../../ui/dialogs/KeyboardSafeDialog'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { AppFlashList, FLASH_LIST_BASELINE } from '../../../ui/lists/AppFlashList'
import { Colors, Spacing } from '../../../ui/tokens'
import { type BilledLine, billingOf } from '../page/DocumentQuantityPriceLineRow'

export interface ReturnableLine extends BilledLine {
  readonly id: string
  readonly skuBusinessId: string
}

export interface ReturnLinesDialogProps {
  readonly lines: readonly LineLeft<ReturnableLine>[]
  readonly onDismiss: () => void
  /** With all lines, unless some are chosen. */
  readonly onConfirm: (chosen: readonly LineLeft<ReturnableLine>[]) => void
}

/** Of a sale with many lines, the customer mostly brings back a few. */
export function ReturnLinesDialog({ lines, onDismiss, onConfirm }: ReturnLinesDialogProps) {
  // Keyed by the id of the line, not by SKU, so two lines of the same SKU are ticked separately.
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set())
  // A first guess, 3 lines giving 3 × 52 = 156, so that the list has a height to draw in before it
  // is measured. onContentSizeChange then replaces it with the real height, which is larger when
  // rows carry extra labels.
  const [listHeight, setListHeight] = useState(lines.length * LINE_HEIGHT)
  const toggle = (id: string) => {
    // Copied because React compares state by identity: changing the old set in place would not
    // render again.
    const next = new Set(chosen)
    // delete returns true when the id was there, so one call both unticks a line and tells whether
    // it has to be added instead.
    if (!next.delete(id)) next.add(id)
    setChosen(next)
  }
  // The list needs chosen as extraData, since its data stays the same when a tick changes and the
  // rows would not be redrawn. On confirm the ticked lines are filtered out of lines, so they keep
  // the order of the sale and not that of the taps.
  return (
    <KeyboardSafeDialog
      visible
      ownsScroll
      title="选择退换的商品"
      onDismiss={onDismiss}
      testID="return-lines-dialog"
      actions={
        <DialogActions
          confirmLabel={chosen.size > 0 ? `退换 ${chosen.size} 项` : '全部退换'}
          confirmTestID="return-lines-confirm"
          onCancel={onDismiss}
          onConfirm={() =>
            onConfirm(chosen.size > 0 ? lines.filter(({ line }) => chosen.has(line.id)) : lines)
          }
        />
      }
    >
      <AppFlashList
        data={lines}
        extraData={chosen}
        keyExtractor={({ line }) => line.id}
        estimatedItemSize={FLASH_LIST_BASELINE.estimatedSizes.standard}
        renderItem={({ item }) => (
          <Line
            {...item}
            isChosen={chosen.has(item.line.id)}
            onPress={() => toggle(item.line.id)}
          />
        )}
        onContentSizeChange={(_width, height) => setListHeight(height)}
        style={[styles.list, { height: listHeight }]}
      />
    </KeyboardSafeDialog>
  )
}

interface LineProps extends LineLeft<ReturnableLine> {
  readonly isChosen: boolean
  readonly onPress: () => void
}

function Line({ line, left, isChosen, onPress }: LineProps) {
  // Taken from the billed line alone, so the quantity and amount shown are those of the sale, even
  // when part of it has already come back. The remainder has its own label, which appears only
  // when it is smaller: of 5 pieces with 3 left the row says 3 can still be returned, with all 5
  // left it says nothing.
  const { quantityText, amountText } = billingOf(line)
  const spec = formatVisibleSkuSpecText(line, { fallbackWhenAllSkip: false })
  return (
    <Pressable role="checkbox" aria-checked={isChosen} onPress={onPress} style={styles.line}>
      <AppIcon
        name={isChosen ? 'checkbox-marked' : 'checkbox-blank-outline'}
        size={24}
        color={isChosen ? Colors.primary.main : Colors.text.tertiary}
      />
      <View style={styles.names}>
        <AppText role="body">{buildProductPrimaryDisplay(line)}</AppText>
        {spec && (
          <AppText role="label" style={styles.secondary}>
            {spec}
          </AppText>
        )}
        {left < line.quantity && (
          <AppText role="label" style={styles.secondary}>
            {`还可退${formatScreenQty(left)}件`}
          </AppText>
        )}
      </View>
      <AppText role="label" style={styles.secondary}>
        {`×${quantityText}`}
      </AppText>
      <AppText role="numeric">{amountText}</AppText>
    </Pressable>
  )
}

/**
 * Serves both as the least height of a row and as the factor in the first guess of the list's
 * height, so the two stay in step.
 */
const LINE_HEIGHT = 52

/**
 * flexShrink lets a list taller than the dialog's room give way and scroll, despite the explicit
 * height it is given.
 */
const styles = StyleSheet.create({
  list: { flexShrink: 1 },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    minHeight: LINE_HEIGHT,
    paddingHorizontal: 20,
    paddingVertical: Spacing.sm,
  },
  names: { flex: 1 },
  secondary: { color: Colors.text.secondary },
})
