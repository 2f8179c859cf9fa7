/*
 * Shows a searchable page of suppliers and reports the one that is pressed. The search state feeds
 * the supplier query, whose results become rows, with a row for all suppliers put in front when
 * the caller wants it. That row is one constant object, recognised by identity wherever a row is
 * drawn, marked or chosen.
 */
import { useMemo } from 'react'
import { usePermission } from '../../services/rights/rights'
import type { PickedSupplier } from '../../services/selectorResults'
import { useAppSession } from '../../services/session/useAppSession'
import { EmptyState } from '../../ui/business/EmptyState'
import { PartnerBalanceStack } from '../lists/PartnerBalance'
import { PartnerListContent } from '../lists/PartnerListContent'
import { type SupplierRow, toSupplierRows } from '../lists/supplierRows'
import { useSuppliers } from '../lists/usePartnerLists'
import { PartnerPickerRow } from './PartnerPickerRow'
import { PickerPage } from './PickerPage'
import { type CreateEntry, createActionsOf } from './useCreateEntry'
import { useSelectionSearchState } from './useSelectionSearchState'

export interface SupplierSelectorProps extends CreateEntry {
  /**
   * Turning false also empties the search, through `useSelectionSearchState`.
   */
  readonly visible: boolean
  readonly onClose: () => void
  /** Null: all suppliers. */
  readonly selectedSupplier: PickedSupplier | null | undefined
  /**
   * Gets null when the row for all suppliers is pressed.
   */
  readonly onSelect: (supplier: PickedSupplier | null) => void
  readonly showAllOption?: boolean | undefined
}

/**
 * Compared with `===`, never by its id, so the rows must hold this very object. A copy of it would
 * be drawn with a balance and handed to `onSelect` as if it were a supplier.
 */
const ALL_SUPPLIERS: SupplierRow = { id: 'all', name: '全部供应商', subtitle: '', balance: 0 }

/** Fills the screen with the suppliers to choose from. */
export function SupplierSelector({
  visible,
  onClose,
  selectedSupplier,
  onSelect,
  showAllOption = false,
  ...createEntry
}: SupplierSelectorProps) {
  const { tenantId, shopId } = useAppSession()
  const canViewPhone = usePermission('sensitive.supplier.phone')
  const search = useSelectionSearchState(visible)
  const { searchQuery, inputSource, clearSearch } = search
  // What isn't taken out here stays in `list` and goes on to the list content.
  const { suppliers, balances, balancesReady, ...list } = useSuppliers({
    tenantId,
    shopId,
    searchQuery,
    inputSource,
  })
  // Typing anything removes the row for all suppliers, so a search without matches leaves no rows
  // and the empty content can show.
  const hasAllOption = showAllOption && searchQuery === ''
  const rows = useMemo(
    () => [
      ...(hasAllOption ? [ALL_SUPPLIERS] : []),
      ...toSupplierRows(suppliers, { balances, balancesReady, canViewPhone }),
    ],
    [hasAllOption, suppliers, balances, balancesReady, canViewPhone],
  )
  // Has to stay below the hooks: React needs the same hooks in the same order whether the picker
  // is visible or not.
  if (!visible) return null
  const choose = (supplier: SupplierRow) => {
    // Clears the search here as well, so a picker that stays visible after a choice doesn't keep
    // the old words.
    clearSearch()
    onSelect(supplier === ALL_SUPPLIERS ? null : supplier)
  }
  // Null and undefined differ here: null marks the row for all suppliers, while undefined marks no
  // row, as no supplier's id equals undefined.
  const isSelected = (supplier: SupplierRow) =>
    supplier === ALL_SUPPLIERS ? selectedSupplier === null : supplier.id === selectedSupplier?.id
  return (
    <PickerPage title="选择供应商" onClose={onClose}>
      <PartnerListContent
        rows={rows}
        renderRow={(supplier) => (
          <PartnerPickerRow
            partnerKind="supplier"
            name={supplier.name}
            subtitle={supplier.subtitle}
            balance={
              supplier !== ALL_SUPPLIERS && (
                <PartnerBalanceStack balance={supplier.balance} partnerKind="supplier" />
              )
            }
            isSelected={isSelected(supplier)}
            onPress={() => choose(supplier)}
          />
        )}
        list={list}
        searchControlsPlacement="header"
        search={search}
        searchField={{
          searchInputId: 'supplier-selector-search',
          placeholder: '搜索供应商名称或手机号',
          voiceFeedbackLabel: '搜索供应商',
        }}
        createEntry={createEntry}
        emptyContent={
          searchQuery === '' ? (
            <EmptyState
              icon="Profile"
              title="还没有供应商"
              actions={createActionsOf(createEntry, '添加供应商')}
            />
          ) : (
            <EmptyState icon="Search" title="没有找到供应商" description="试试其他搜索词" />
          )
        }
        loadingText="加载中..."
      />
    </PickerPage>
  )
}
