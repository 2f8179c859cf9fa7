/*
 * Draws a card with a wrapping grid of buttons that open the working screens. A fixed table pairs
 * each label with a route target, and on each render the table is cut down to the routes that the
 * current navigator knows. A press hands the target to the shared `navigate`, while the navigation
 * object from the hook is only asked for its route names.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { DetailCard } from '../../ui/detail/DetailCard'
import { navigate } from '../../ui/navigation/navigationRef'
import type { RouteTarget } from '../../ui/navigation/routes'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'

/**
 * The order here is the order on the screen. Labels also serve as React keys, so no two entries
 * may share one.
 */
const WORK: readonly { readonly target: RouteTarget; readonly label: string }[] = [
  { target: ['Sales'], label: '销售' },
  { target: ['SalesReturnExchange'], label: '销售退换货' },
  { target: ['Purchase'], label: '进货' },
  { target: ['PurchaseReturnCreate'], label: '采购退货' },
  { target: ['ReceiptCreate'], label: '收款' },
  { target: ['PaymentCreate'], label: '付款' },
  { target: ['ExpenseCreate'], label: '费用' },
  { target: ['InventoryCheckCreate'], label: '盘点' },
  { target: ['InventoryTransferCreate'], label: '调拨' },
  { target: ['DocumentCenter'], label: '单据中心' },
  { target: ['ProductList'], label: '商品管理' },
  { target: ['Customers'], label: '客户管理' },
  { target: ['Suppliers'], label: '供应商管理' },
  { target: ['WarehouseLocationList'], label: '库位管理' },
]

/** Leads to every kind of work that the application can do so far. */
export function ShopMenu() {
  const navigation = useMainNavigation()
  const { routeNames } = navigation.getState()
  // Compares only the route name, the first member of the target; parameters play no part. With
  // `routeNames` of ['Home', 'Sales'], only the entry for 'Sales' is left.
  const open = WORK.filter(({ target }) => routeNames.includes(target[0]))
  // Without this the card would stand there with its heading over an empty grid.
  if (open.length === 0) return null
  return (
    <DetailCard title="开始工作">
      <View style={styles.grid}>
        {open.map(({ target, label }) => (
          <Pressable
            key={label}
            role="button"
            onPress={() => navigate(...target)}
            style={({ pressed }) => [styles.item, pressed && styles.pressed]}
          >
            <AppText role="body">{label}</AppText>
          </Pressable>
        ))}
      </View>
    </DetailCard>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: Spacing.sm },
  item: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: Spacing.md,
    borderRadius: 8,
    backgroundColor: Colors.primary.light,
  },
  pressed: { opacity: 0.7 },
})
