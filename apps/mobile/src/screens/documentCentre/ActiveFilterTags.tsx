/*
 * Draws a scrolling row of tags for the filters of a document list, with a last tag that clears
 * them all. The filters hold ids and codes, so labels are worked out first: names come from live
 * queries, the others from option lists and formatters. A filter without a label gets no tag. The
 * component keeps no state of its own: removing a tag hands a new filter object to the caller, and
 * the row changes when that comes back as a prop.
 */
import { formatExpenseTypeLabel } from '@corvane/shared/ledger'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { isDeletedSupplierName } from '@corvane/shared/sync'
import { Q } from '@nozbe/watermelondb'
import { ScrollView, StyleSheet } from 'react-native'
import { useDatabase } from '../../database/DatabaseProvider'
import { recordsOf } from '../../database/models'
import type { OrderFilters } from '../../screenData/filters/activeFilters'
import { useReactiveQuery } from '../../screenData/useReactiveQuery'
import { AppText } from '../../ui/AppText'
import { TouchArea } from '../../ui/containers/TouchArea'
import { thumbSlop } from '../../ui/containers/thumbSlop'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { describeDateRange, FILTER_FIELDS, STATUS_OPTIONS } from './filterFields'

interface ActiveFilterTagsProps {
  readonly filters: OrderFilters
  /**
   * Receives the whole set of filters after a removal, not just the one that changed.
   */
  readonly onChange: (filters: OrderFilters) => void
  readonly onClearAll: () => void
}

/** Each filter has one, but for the days, which have one together. */
type FilterLabels = Readonly<Record<Exclude<keyof OrderFilters, 'endDate'>, string | undefined>>

/** The filters in force, each with a way out. */
export function ActiveFilterTags({ filters, onChange, onClearAll }: ActiveFilterTagsProps) {
  const { status, exchangeType, expenseType } = filters
  // The order of the keys is the order of the tags. The three name hooks run at each drawing,
  // whether or not their filter is set, which keeps the order of hooks fixed.
  const labels: FilterLabels = {
    startDate: describeDateRange(filters),
    customerId: useFilteredName('customers', filters.customerId),
    supplierId: useFilteredName('suppliers', filters.supplierId),
    productBusinessId: useFilteredName('products', filters.productBusinessId),
    status: labelOf(STATUS_OPTIONS, status),
    exchangeType: labelOf(FILTER_FIELDS.salesReturn.choice?.options, exchangeType),
    expenseType: expenseType && formatExpenseTypeLabel(expenseType),
  }
  // The tag of the days goes by `startDate` but stands for the whole range, so removing it clears
  // `endDate` too. For another name the condition is false, and spreading false adds nothing.
  const remove = (name: string) =>
    onChange({ ...filters, ...(name === 'startDate' && { endDate: undefined }), [name]: undefined })
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      contentContainerStyle={styles.row}
    >
      {Object.entries(labels).map(
        ([name, label]) => label && <Tag key={name} label={label} onRemove={() => remove(name)} />,
      )}
      <Tag label="清除" onRemove={onClearAll} isPlain />
    </ScrollView>
  )
}

function Tag({
  label,
  onRemove,
  isPlain = false,
}: {
  readonly label: string
  readonly onRemove: () => void
  readonly isPlain?: boolean
}) {
  // The scaled height serves twice, as the size of the tag and as the basis of its touch margin.
  const height = useChromeSize(28)
  const iconSize = useChromeSize(14)
  return (
    <TouchArea
      accessibilityLabel={isPlain ? '清除全部筛选' : `移除筛选 ${label}`}
      hitSlop={thumbSlop(height)}
      onPress={onRemove}
      style={[styles.tag, { height }, !isPlain && styles.filled]}
    >
      <AppText role="label" numberOfLines={1} style={styles.label}>
        {label}
      </AppText>
      {!isPlain && <AppIcon name="Close" size={iconSize} color={Colors.primary.main} />}
    </TouchArea>
  )
}

/** The filters hold ids alone. */
function useFilteredName(
  table: 'customers' | 'suppliers' | 'products',
  id: string | undefined,
): string | undefined {
  const database = useDatabase()
  // Products are looked up by `business_id`, the others by the id of the row.
  const column = table === 'products' ? 'business_id' : 'id'
  // Without an id there is no query and the name stays undefined. A row with a `code` is shown by
  // its formatted code, another by its name; when no row is found, `row` is undefined and so is
  // the result.
  const name = useReactiveQuery(
    () => (id ? recordsOf(database, table).query(Q.where(column, id), Q.take(1)) : undefined),
    ([row]) => row && ('code' in row ? formatIdentifierCodeForDisplay(row.code) : row.name),
    undefined,
    [database, table, id],
  )
  // A set filter keeps a label even if its name is still being read, is missing or marks a deleted
  // supplier: the general word for the table takes its place. Without that the tag would vanish
  // while the filter was still in force, with no way to remove it alone.
  return id && (name && !isDeletedSupplierName(name) ? name : UNNAMED[table])
}

const UNNAMED = { customers: '客户', suppliers: '供应商', products: '商品' } as const

/**
 * The empty default covers a field that has no choice of options. A value that isn't among the
 * options gives undefined, and so no tag.
 */
function labelOf(
  options: readonly { readonly value: string; readonly label: string }[] = [],
  value: string | undefined,
): string | undefined {
  return options.find((option) => option.value === value)?.label
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm, paddingBottom: Spacing.sm },
  tag: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.xs,
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.round,
  },
  filled: { backgroundColor: Colors.primary.light },
  label: { maxWidth: 160, color: Colors.primary.main },
})
