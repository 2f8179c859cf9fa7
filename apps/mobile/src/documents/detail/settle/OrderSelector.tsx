/*
 * A picker page for choosing any number of unsettled orders, with the search and the confirm
 * button docked below the list. OrderSelector mounts OpenSelector only while visible, and
 * OpenSelector holds the choice in a map by bill number. Rows and search text come from the
 * parent, so the list may shrink to the search matches while the choice stays whole. Confirming
 * hands over the chosen orders with the newest figures at hand.
 */
import { formatCurrencyCompact, safeAdd } from '@corvane/shared/money'
import { ORDER_BILL_SEARCH } from '@corvane/shared/recognition'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { UnsettledPurchaseOrder, UnsettledSalesOrder } from '../../../handoff/unsettledOrder'
import { PickerPage } from '../../../partners/pickers/PickerPage'
import { ActionButton } from '../../../ui/business/ActionButton'
import { dockFooterStyles } from '../../../ui/business/dockFooterStyles'
import { EmptyState } from '../../../ui/business/EmptyState'
import { SearchBar } from '../../../ui/business/SearchBar'
import { toolbarSearchStyle } from '../../../ui/business/toolbarSearchStyle'
import { contentColumn } from '../../../ui/layout/contentColumn'
import { AppFlashList, FLASH_LIST_BASELINE } from '../../../ui/lists/AppFlashList'
import { NoRows } from '../../../ui/lists/NoRows'
import { Colors, Spacing } from '../../../ui/tokens'
import { UnsettledOrderRow, type UnsettledOrderRowTexts } from './UnsettledOrderRow'

type UnsettledOrder = UnsettledSalesOrder | UnsettledPurchaseOrder

export interface OrderSelectorProps<Order extends UnsettledOrder>
  extends UnsettledOrderRowTexts<Order> {
  readonly visible: boolean
  readonly onClose: () => void
  /**
   * Read once, when the picker opens. A later change to it does not alter the choice of an open
   * picker.
   */
  readonly selectedOrders: readonly Order[]
  /**
   * Gets an empty array when nothing is chosen, which is how existing links are cleared.
   */
  readonly onConfirm: (orders: readonly Order[]) => void
  readonly title: string
  readonly searchInputId: string
  readonly voiceFeedbackLabel: string
  readonly orders: readonly Order[]
  readonly loading: boolean
  readonly emptyText: string
  readonly searchQuery: string
  readonly onSearchChange: (text: string) => void
}

/** Which documents a receipt or payment is for. */
export function OrderSelector<Order extends UnsettledOrder>({
  visible,
  ...selector
}: OrderSelectorProps<Order>) {
  // Hiding unmounts the picker and so forgets its choice; the next opening starts from
  // selectedOrders again.
  return visible ? <OpenSelector {...selector} /> : null
}

function OpenSelector<Order extends UnsettledOrder>({
  onClose,
  selectedOrders,
  onConfirm,
  title,
  searchInputId,
  voiceFeedbackLabel,
  orders,
  loading,
  emptyText,
  searchQuery,
  onSearchChange,
  ...texts
}: Omit<OrderSelectorProps<Order>, 'visible'>) {
  const [chosen, setChosen] = useState(() => byBillNo(selectedOrders))
  const toggle = (order: Order) => {
    // The map is copied because React compares state by identity: changing the old one in place
    // would bring no new render. The list also gets this map as extraData, since the marks on its
    // rows depend on it and not on data.
    const next = new Map(chosen)
    // delete answers whether the number was there. A first press finds nothing and adds the order,
    // a second press takes it out.
    if (!next.delete(order.billNo)) next.set(order.billNo, order)
    setChosen(next)
  }
  const listed = byBillNo(orders)
  // Prefers the listed version of a chosen order, so its id and amounts are current. If 100 was
  // open when it was chosen and the list now says 40, both the total and onConfirm get 40. An
  // order that the search hides, or that is missing while loading, keeps the version it was chosen
  // with.
  const chosenByNow = [...chosen.values()].map((order) => listed.get(order.billNo) ?? order)
  const total = safeAdd(...chosenByNow.map(({ unpaidAmount }) => unpaidAmount))
  return (
    <PickerPage title={title} onClose={onClose}>
      <View style={styles.page}>
        <AppFlashList
          data={orders}
          keyExtractor={({ id }) => id}
          estimatedItemSize={FLASH_LIST_BASELINE.estimatedSizes.standard}
          extraData={chosen}
          renderItem={({ item }) => (
            <UnsettledOrderRow
              {...texts}
              order={item}
              isChosen={chosen.has(item.billNo)}
              onPress={() => toggle(item)}
            />
          )}
          ListEmptyComponent={
            <NoRows isLoading={loading}>
              <EmptyState icon="Receipt" title={emptyText} />
            </NoRows>
          }
          style={[contentColumn, styles.list]}
        />
      </View>
      <View style={dockFooterStyles.dockSurface}>
        <View style={[contentColumn, styles.dock]}>
          <SearchBar
            hideCamera
            toolbarShell
            inputId={searchInputId}
            searchText={searchQuery}
            onSearchTextChange={onSearchChange}
            placeholder="搜索单号"
            voiceFeedbackLabel={voiceFeedbackLabel}
            voicePurposeId={ORDER_BILL_SEARCH}
            containerStyle={toolbarSearchStyle}
          />
          <ActionButton fullWidth onPress={() => onConfirm(chosenByNow)}>
            {chosen.size === 0
              ? '不关联单据'
              : `确定 ${chosen.size} 笔 ${formatCurrencyCompact(total)}`}
          </ActionButton>
        </View>
      </View>
    </PickerPage>
  )
}

/** What somebody pays for an order meanwhile gives it another id. */
function byBillNo<Order extends UnsettledOrder>(
  orders: readonly Order[],
): ReadonlyMap<string, Order> {
  // Where a bill number occurs twice, the later order replaces the earlier one. Insertion order is
  // kept, so confirmed orders come in the order they were chosen.
  return new Map(orders.map((order) => [order.billNo, order]))
}

const styles = StyleSheet.create({
  page: { flex: 1, minHeight: 0, backgroundColor: Colors.background.tertiary },
  list: { flex: 1 },
  dock: { gap: Spacing.sm, paddingHorizontal: Spacing.lg, paddingBottom: Spacing.lg },
})
