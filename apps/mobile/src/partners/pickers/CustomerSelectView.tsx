/*
 * Lets the user search for a customer and tap one. The search state feeds the query of the rows,
 * and the same state drives the search field, so typing leads to new rows. A tap clears the search
 * and hands the whole row to the caller, which decides what happens next and when to close.
 */
import { isWalkInCustomerPhone } from '@corvane/shared/records'
import type { PickedCustomer } from '../../services/selectorResults'
import { useAppSession } from '../../services/session/useAppSession'
import { EmptyState } from '../../ui/business/EmptyState'
import { PartnerBalanceStack } from '../lists/PartnerBalance'
import { PartnerListContent } from '../lists/PartnerListContent'
import { PartnerPickerRow } from './PartnerPickerRow'
import { PickerPage } from './PickerPage'
import { type CreateEntry, createActionsOf } from './useCreateEntry'
import { type CustomerPickerRow, useCustomerPickerRows } from './useCustomerPickerRows'
import { useSelectionSearchState } from './useSelectionSearchState'

/**
 * The creation props are optional as a whole: whatever isn't named in the component is gathered
 * and passed on to the list.
 */
export interface CustomerSelectViewProps extends CreateEntry {
  readonly visible: boolean
  readonly onClose: () => void
  /**
   * Only its id is compared, to mark the row.
   */
  readonly selectedCustomer: PickedCustomer | undefined
  readonly onSelect: (customer: CustomerPickerRow) => void
}

/** Fills the screen with the customers to choose from. */
export function CustomerSelectView({
  visible,
  onClose,
  selectedCustomer,
  onSelect,
  ...createEntry
}: CustomerSelectViewProps) {
  const { tenantId, shopId } = useAppSession()
  const search = useSelectionSearchState(visible)
  const { searchQuery, inputSource, clearSearch } = search
  // Runs even while the view is hidden: hooks have to be called on each render in the same order,
  // so the check of `visible` can only come after them.
  const { customers, ...list } = useCustomerPickerRows({
    tenantId,
    shopId,
    searchQuery,
    inputSource,
  })
  if (!visible) return null
  const choose = (customer: CustomerPickerRow) => {
    // Cleared first, because a view that stays mounted would otherwise keep the old keyword for
    // the next choice.
    clearSearch()
    onSelect(customer)
  }
  // The walk-in customer's phone only marks that record, so it isn't shown as a number. An empty
  // list offers to add a customer only when nothing was typed; otherwise it suggests another
  // search.
  return (
    <PickerPage title="选择客户" onClose={onClose}>
      <PartnerListContent
        rows={customers}
        renderRow={(customer) => (
          <PartnerPickerRow
            partnerKind="customer"
            name={customer.name}
            subtitle={isWalkInCustomerPhone(customer.phone) ? undefined : customer.phone}
            balance={<PartnerBalanceStack balance={customer.balance} partnerKind="customer" />}
            isSelected={customer.id === selectedCustomer?.id}
            onPress={() => choose(customer)}
          />
        )}
        list={list}
        searchControlsPlacement="header"
        search={search}
        searchField={{
          searchInputId: 'customer-selector-search',
          placeholder: '搜索客户名称或手机号',
          voiceFeedbackLabel: '搜索客户',
        }}
        createEntry={createEntry}
        emptyContent={
          searchQuery.trim() === '' ? (
            <EmptyState
              icon="Profile"
              title="还没有客户"
              actions={createActionsOf(createEntry, '添加客户')}
            />
          ) : (
            <EmptyState icon="Search" title="没有找到客户" description="试试其他搜索词" />
          )
        }
      />
    </PickerPage>
  )
}
