/*
 * Shows the customer list with search, a tag filter and balances. The search text and the chosen
 * tags go into useCustomers, and its rows and totals are handed to PartnerManagementPage, which
 * does the layout. Tag definitions of the tenant limit both the filter chips and the tags shown in
 * a row. A press on a row opens that customer, and the create entry opens the form with the start
 * it is given.
 */
import { isWalkInCustomerPhone } from '@corvane/shared/records'
import { useCallback, useMemo, useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import type { Customer } from '../../database/models'
import {
  normalizeCustomerTagName,
  parseCustomerTagNames,
} from '../../queries/partners/customerTags'
import { useAppSession } from '../../services/session/useAppSession'
import { PillChips } from '../../ui/choices/PillChips'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'
import { useCustomerTags } from '../data/useCustomerTags'
import { useCreateEntry } from '../pickers/useCreateEntry'
import { useSelectionSearchState } from '../pickers/useSelectionSearchState'
import { resolveProjectedPartnerBalance } from './order'
import { PartnerListItem } from './PartnerListItem'
import { PartnerManagementPage } from './PartnerManagementPage'
import { useCustomers } from './usePartnerLists'

const TEXTS = {
  searchField: {
    searchInputId: 'customers-manage-search',
    placeholder: '搜索客户名称或手机...',
    voiceFeedbackLabel: '搜索客户',
  },
  totalOwed: '总应收账款',
  totalCount: '客户总数',
  emptyTitle: '记住每一位客户',
  emptyHint: '添加客户以追踪销售与收款',
  add: '添加客户',
  notFound: '未找到相关客户',
} as const

export function CustomersScreen() {
  const navigation = useMainNavigation()
  const { tenantId, shopId } = useAppSession()
  const search = useSelectionSearchState()
  const { searchQuery, inputSource } = search
  // The raw choice, which may still hold tags that have no chip any more; the query and the chips
  // use selectedTags instead.
  const [chosenTags, setChosenTags] = useState<readonly string[]>([])
  const { tags: definitions } = useCustomerTags(tenantId)
  // Normalised like the tags on the customers, since the two are compared as plain strings.
  // Memoised because renderRow depends on this array.
  const tagNames = useMemo(
    () => definitions.map(({ name }) => normalizeCustomerTagName(name)),
    [definitions],
  )
  // One that was deleted meanwhile could not be taken back.
  const selectedTags = chosenTags.filter((tag) => tagNames.includes(tag))
  // Gets the filtered tags: with 'VIP' and '批发' chosen and '批发' deleted, the query is narrowed by
  // 'VIP' alone.
  const list = useCustomers({ tenantId, shopId, searchQuery, inputSource, selectedTags })
  const { customers, balances, balancesReady } = list
  // What the create entry passes as start becomes the route parameters, from which the form takes
  // its first values.
  const createEntry = useCreateEntry('customer', (start) =>
    navigation.navigate('CustomerCreate', start),
  )
  // Balances are dependencies so that rows are drawn again when amounts arrive or change. The
  // placeholder number of a walk-in customer is not shown; for others an empty phone falls back to
  // mobile, and two empty ones leave the subtitle out. Tags without a definition are dropped, so a
  // row shows only tags that can also be filtered by.
  const renderRow = useCallback(
    ({ id, name, phone, mobile, tags }: Customer) => (
      <PartnerListItem
        partnerKind="customer"
        name={name}
        subtitle={isWalkInCustomerPhone(phone) ? undefined : phone || mobile || undefined}
        balance={resolveProjectedPartnerBalance(balancesReady, balances, id)}
        tags={parseCustomerTagNames(tags).filter((tag) => tagNames.includes(tag))}
        onPress={() => navigation.navigate('CustomerDetail', { customerId: id })}
      />
    ),
    [navigation, balances, balancesReady, tagNames],
  )
  return (
    <PartnerManagementPage
      texts={TEXTS}
      rows={customers}
      renderRow={renderRow}
      list={list}
      search={search}
      createEntry={createEntry}
      isFiltered={selectedTags.length > 0}
      filters={
        tagNames.length > 0 && (
          <ScrollView
            horizontal
            showsHorizontalScrollIndicator={false}
            style={styles.tagCard}
            contentContainerStyle={styles.tags}
          >
            <PillChips
              multiple
              compact
              options={tagNames.map((name) => ({ value: name, label: name }))}
              value={selectedTags}
              onChange={setChosenTags}
            />
          </ScrollView>
        )
      }
    />
  )
}

const styles = StyleSheet.create({
  tagCard: {
    marginHorizontal: Spacing.lg,
    marginVertical: 6,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
    ...Shadows.medium,
  },
  tags: { padding: Spacing.sm },
})
