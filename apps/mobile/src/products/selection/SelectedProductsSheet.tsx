/*
 * Lists the selection in a bottom dialog, where pressing a product reports its id for locating and
 * the button beside it reports the id for removal. It keeps no state: the parent decides whether
 * it is open, and a removed row disappears when the parent passes a shorter array.
 */
import { formatCountedText } from '@corvane/shared/catalog'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { TouchArea } from '../../ui/containers/TouchArea'
import { KeyboardSafeDialog } from '../../ui/dialogs/KeyboardSafeDialog'
import { Colors, Spacing } from '../../ui/tokens'
import type { ProductSelectionItem } from './items'
import { RemoveButton } from './rowControls'

/** All that is selected. A product leads to its row. */
export function SelectedProductsSheet({
  visible,
  selections,
  onClose,
  onLocate,
  onRemove,
}: {
  readonly visible: boolean
  /**
   * Holds one entry per product, because the product id is the React key. Two cart lines of one
   * product with 2 and 3 pieces arrive as a single entry with a quantity of 5.
   */
  readonly selections: readonly ProductSelectionItem[]
  readonly onClose: () => void
  readonly onLocate: (productBusinessId: string) => void
  readonly onRemove: (productBusinessId: string) => void
}) {
  // Removing the last product leaves the dialog open with the empty text; closing is up to
  // onClose.
  return (
    <KeyboardSafeDialog
      visible={visible}
      placement="bottom"
      bottomOffset={Spacing.lg}
      title={`已选 ${selections.length} 款`}
      onDismiss={onClose}
    >
      {selections.length === 0 && (
        <AppText role="body" style={styles.none}>
          还没有选择商品
        </AppText>
      )}
      {selections.map(({ product: { productBusinessId, productCode }, line, quantity }) => (
        <View key={productBusinessId} style={styles.row}>
          <TouchArea
            hitSlop={{}}
            onPress={() => onLocate(productBusinessId)}
            style={styles.product}
          >
            <AppText role="body" numberOfLines={1} style={styles.code}>
              {formatIdentifierCodeForDisplay(productCode) || '无款号'}
            </AppText>
            <AppText role="numeric">{formatCountedText(quantity, line)}</AppText>
          </TouchArea>
          <RemoveButton compactSize={22} onPress={() => onRemove(productBusinessId)} />
        </View>
      ))}
    </KeyboardSafeDialog>
  )
}

/**
 * The row's minimum height provides the touch area, as its hitSlop is empty and so does not reach
 * over the remove button.
 */
const styles = StyleSheet.create({
  none: { paddingVertical: Spacing.lg, color: Colors.text.secondary, textAlign: 'center' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.border.light,
  },
  product: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    minHeight: 48,
    minWidth: 0,
  },
  code: { flex: 1 },
})
