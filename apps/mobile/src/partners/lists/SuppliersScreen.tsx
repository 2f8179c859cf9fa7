/*
 * Connects the supplier list to the shared management page. Session and search state go into
 * useSuppliers; the suppliers and balances it returns become rows in toSupplierRows, and renderRow
 * turns a row into a card that opens its detail screen. The same search object also goes to the
 * page, so typing there changes the next query here.
 */
import { useCallback, useMemo } from 'react'
import { usePermission } from '../../services/rights/rights'
import { useAppSession } from '../../services/session/useAppSession'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { useCreateEntry } from '../pickers/useCreateEntry'
import { useSelectionSearchState } from '../pickers/useSelectionSearchState'
import { PartnerListItem } from './PartnerListItem'
import { PartnerManagementPage } from './PartnerManagementPage'
import { type SupplierRow, toSupplierRows } from './supplierRows'
import { useSuppliers } from './usePartnerLists'

const TEXTS = {
  searchField: {
    searchInputId: 'suppliers-manage-search',
    placeholder: '搜索供应商名称或手机...',
    voiceFeedbackLabel: '搜索供应商',
  },
  totalOwed: '总应付账款',
  totalCount: '供应商总数',
  emptyTitle: '高效管理您的供应链',
  emptyHint: '添加供应商以追踪采购与付款',
  add: '添加供应商',
  notFound: '未找到相关供应商',
} as const

export function SuppliersScreen() {
  const navigation = useMainNavigation()
  const { tenantId, shopId } = useAppSession()
  const canViewPhone = usePermission('sensitive.supplier.phone')
  const search = useSelectionSearchState()
  const { searchQuery, inputSource } = search
  const list = useSuppliers({ tenantId, shopId, searchQuery, inputSource })
  const { suppliers, balances, balancesReady } = list
  // Whatever start value the hook passes becomes the route parameters of the create screen.
  const createEntry = useCreateEntry('supplier', (start) =>
    navigation.navigate('SupplierCreate', start),
  )
  // Balances and the right to see phones are dependencies as well, so the rows are rebuilt when
  // either changes, even if the suppliers stay the same.
  const rows = useMemo(
    () => toSupplierRows(suppliers, { balances, balancesReady, canViewPhone }),
    [suppliers, balances, balancesReady, canViewPhone],
  )
  // The id is taken out because the card has no such prop; what remains of a row is spread onto
  // the card, so its fields must match the card's props. partnerKind and onPress come after the
  // spread and win over fields of the same name.
  const renderRow = useCallback(
    ({ id, ...supplier }: SupplierRow) => (
      <PartnerListItem
        {...supplier}
        partnerKind="supplier"
        onPress={() => navigation.navigate('SupplierDetail', { supplierId: id })}
      />
    ),
    [navigation],
  )
  return (
    <PartnerManagementPage
      texts={TEXTS}
      rows={rows}
      renderRow={renderRow}
      list={list}
      search={search}
      createEntry={createEntry}
    />
  )
}
