/*
 * Renders one settled document as a pressable row with its bill number, an optional amount and a
 * chevron. A press hands the document to open, which picks the route from the document's table.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import { StyleSheet } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { PlatformPressable } from '../../../ui/containers/PlatformPressable'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { type MainNavigation, useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../../ui/tokens'
import type { SettledDocument } from './settledDocuments'

/** An order that money has settled, and how much of it. */
export function SettledDocumentRow({ order }: { readonly order: SettledDocument }) {
  const navigation = useMainNavigation()
  const { billNo, amount } = order
  // The amount is compared with undefined, so an amount of 0 is still shown.
  return (
    <PlatformPressable
      accessibilityLabel={`打开单据 ${billNo}`}
      onPress={() => open(navigation, order)}
      style={styles.row}
    >
      <AppText role="body" style={styles.billNo}>
        {billNo}
      </AppText>
      {amount !== undefined && <AppText role="numeric">{formatCurrencyCompact(amount)}</AppText>}
      <AppIcon name="ChevronRight" size={16} color={Colors.text.tertiary} />
    </PlatformPressable>
  )
}

/**
 * Orders are opened by id, exchanges by bill number. Any table other than the two named ones ends
 * at the exchange route, so a new kind needs its own branch.
 */
function open(navigation: MainNavigation, { table, id: orderId, billNo }: SettledDocument): void {
  if (table === 'sales_orders') navigation.push('SalesOrderDetail', { orderId })
  else if (table === 'purchase_orders') navigation.push('PurchaseOrderDetail', { orderId })
  else navigation.push('SalesExchangeDetail', { billNo })
}

/**
 * The bill number takes the spare width, which keeps amount and chevron at the end.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    minHeight: 48,
    paddingHorizontal: Spacing.lg,
  },
  billNo: { flex: 1 },
})
