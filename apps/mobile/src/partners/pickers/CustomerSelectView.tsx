import { isWalkInCustomerPhone } from '@corvane/shared/records'
import type { PickedCustomer } from '../../services/selectorResults'
import { useAppSession } from '../../services/session/useAppSession'
import { EmptyState } from '../../ui/business/EmptyState'
import { useRefreshOnFocus } from '../../ui/services/useRefreshOnFocus'
import { PartnerBalanceText } from '../lists/PartnerBalance'
import { PartnerListContent } from '../lists/PartnerListContent'
import { PartnerPickerRow } from './PartnerPickerRow'
import { PickerPage } from './PickerPage'
import { type CustomerPickerRow, useCustomerPickerRows } from './useCustomerPickerRows'
import { useSelectionSearchState } from './useSelectionSearchState'

export interface CustomerSelectViewProps {
  readonly visible: boolean
  readonly onClose: () => void
  readonly selectedCustomer: PickedCustomer | undefined
  readonly onSelect: (customer: CustomerPickerRow) => void
  /** Without it, none can be created here. */
  readonly onNavigateToCreate?: (() => void) | undefined
  readonly createBlocked?: boolean | undefined
}

/** Fills the screen with the customers to choose from. */
export function CustomerSelectView({
  visible,
  onClose,
  selectedCustomer,
  onSelect,
  onNavigateToCreate,
  createBlocked = false,
}: CustomerSelectViewProps) {
  const { tenantId, shopId } = useAppSession()
  const search = useSelectionSearchState(visible)
  const { searchQuery, inputSource, clearSearch } = search
  const { customers, ...list } = useCustomerPickerRows({
    tenantId,
    shopId,
    searchQuery,
    inputSource,
  })
  useRefreshOnFocus(list.refresh)
  if (!visible) return null
  const choose = (customer: CustomerPickerRow) => {
    clearSearch()
    onSelect(customer)
  }
  return (
    <PickerPage title="选择客户" onClose={onClose}>
      <PartnerListContent
        rows={customers}
        renderRow={(customer) => (
          <PartnerPickerRow
            partnerKind="customer"
            name={customer.name}
            subtitle={isWalkInCustomerPhone(customer.phone) ? undefined : customer.phone}
            balance={<PartnerBalanceText balance={customer.balance} />}
            isSelected={customer.id === selectedCustomer?.id}
            onPress={() => choose(customer)}
          />
        )}
        list={list}
        searchControlsPlacement="header"
        search={{
          searchInputId: 'customer-selector-search',
          searchText: searchQuery,
          onSearchTextChange: search.setSearchQuery,
          onInputSourceChange: search.setInputSource,
          placeholder: '搜索客户名称或手机号',
          voiceFeedbackLabel: '搜索客户',
          onAdd: onNavigateToCreate,
          addButtonBlocked: createBlocked,
        }}
        emptyContent={
          searchQuery.trim() === '' ? (
            <EmptyState icon="Profile" title="还没有客户" />
          ) : (
            <EmptyState icon="Search" title="没有找到客户" description="试试其他搜索词" />
          )
        }
      />
    </PickerPage>
  )
}
