import { StyleSheet, View } from 'react-native'
import { usePermission } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { SegmentedTabBar } from '../../ui/choices/SegmentedTabBar'
import { CollapsibleBlock } from '../../ui/detail/CollapsibleBlock'
import { FormTextField } from '../../ui/dialogs/fields'
import { Colors, Spacing } from '../../ui/tokens'
import { getBarcodeScanner } from './barcodeScanner'
import { FieldButton } from './FieldButton'
import { SupplierRows } from './SupplierRows'
import type { ProductForm } from './useProductForm'

const STATUSES = [
  { key: 'active', label: '上架' },
  { key: 'inactive', label: '下架' },
] as const

export interface MoreCardProps {
  readonly form: ProductForm
  /** Suppliers and status are the catalogue's: a line of a cart doesn't ask for them. */
  readonly isCartDraft: boolean
  readonly onBarcodeChange: () => void
  readonly onBarcodeEnd: (barcode: string) => void
}

/** What most products do without. */
export function MoreCard({
  form: { values, change },
  isCartDraft,
  onBarcodeChange,
  onBarcodeEnd,
}: MoreCardProps) {
  const { barcode, description, status, suppliers } = values
  const scanBarcode = getBarcodeScanner()
  const mayTakeOffSale = usePermission('goods.product.disable')
  return (
    <CollapsibleBlock title="更多">
      <View style={[styles.first, isCartDraft && styles.aboveField]}>
        <FormTextField
          label="条码"
          autoCapitalize="none"
          value={barcode}
          onChangeText={(typed) => {
            change({ barcode: typed })
            onBarcodeChange()
          }}
          onBlur={() => onBarcodeEnd(barcode)}
          containerStyle={styles.barcode}
        />
        {scanBarcode && (
          <FieldButton
            icon="ScanBarcode"
            accessibilityLabel="扫条码"
            onPress={async () => {
              const scanned = await scanBarcode()
              if (scanned === undefined) return
              change({ barcode: scanned })
              onBarcodeChange()
              onBarcodeEnd(scanned)
            }}
          />
        )}
      </View>
      {!isCartDraft && (
        <>
          <SupplierRows
            suppliers={suppliers}
            onChange={(changed) => change({ suppliers: changed })}
          />
          {mayTakeOffSale && (
            <View style={styles.status}>
              <AppText role="body" style={styles.label}>
                上架状态
              </AppText>
              <SegmentedTabBar
                items={STATUSES}
                activeKey={status}
                onChange={(chosen) => change({ status: chosen })}
                style={styles.statuses}
              />
            </View>
          )}
        </>
      )}
      <FormTextField
        label="备注"
        value={description}
        onChangeText={(typed) => change({ description: typed })}
      />
    </CollapsibleBlock>
  )
}

const styles = StyleSheet.create({
  first: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md, marginTop: Spacing.sm },
  aboveField: { marginBottom: Spacing.md },
  barcode: { flex: 1, marginBottom: 0 },
  status: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    marginBottom: Spacing.md,
  },
  label: { color: Colors.text.secondary },
  statuses: { flex: 1 },
})
