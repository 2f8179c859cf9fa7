/** The filters that the list of each kind of document knows. */

import { EXPENSE_TYPE_PICKER_VALUES, formatExpenseTypeLabel } from '@corvane/shared/ledger'
import type { OrderFilters } from '../../screenData/filters/activeFilters'
import { formatDate } from '../../ui/dates'
import type { DocumentTab } from './categories'

/**
 * A key that is left out means that the filter isn't offered, so an empty object offers none of
 * these.
 */
export interface FilterFields {
  readonly partner?: 'customers' | 'suppliers'
  readonly hasProduct?: boolean
  readonly hasStatus?: boolean
  /**
   * A fixed set of values to pick from. The field names the filter that the picked value belongs
   * to, and a kind can have one such set at most.
   */
  readonly choice?: {
    readonly field: 'exchangeType' | 'expenseType'
    readonly label: string
    readonly options: readonly { readonly value: string; readonly label: string }[]
  }
}

const CUSTOMER_GOODS = { partner: 'customers', hasProduct: true } as const
const SUPPLIER_GOODS = { partner: 'suppliers', hasProduct: true } as const

const EXCHANGE_TYPES = [
  { value: 'return_only', label: '仅退货' },
  { value: 'exchange', label: '换货' },
  { value: 'out_only', label: '仅换出' },
]

/**
 * A Record over every tab, so a new kind has to state its filters. Purchase returns share partner
 * and product with purchases but have no status.
 */
export const FILTER_FIELDS: Readonly<Record<DocumentTab, FilterFields>> = {
  all: {},
  sales: { ...CUSTOMER_GOODS, hasStatus: true },
  purchase: { ...SUPPLIER_GOODS, hasStatus: true },
  salesReturn: {
    ...CUSTOMER_GOODS,
    hasStatus: true,
    choice: { field: 'exchangeType', label: '类型', options: EXCHANGE_TYPES },
  },
  purchaseReturn: SUPPLIER_GOODS,
  inventoryCheck: {},
  inventoryTransfer: { hasProduct: true },
  receipt: { partner: 'customers' },
  payment: { partner: 'suppliers' },
  expense: {
    choice: {
      field: 'expenseType',
      label: '费用类型',
      options: EXPENSE_TYPE_PICKER_VALUES.map((value) => ({
        value,
        label: formatExpenseTypeLabel(value),
      })),
    },
  },
}

/**
 * 'confirmed' is worded as not settled, and voided documents aren't among the choices.
 */
export const STATUS_OPTIONS = [
  { value: 'confirmed', label: '未结清' },
  { value: 'partial', label: '部分结清' },
  { value: 'completed', label: '已结清' },
]

/** Dates rather than 今天: they are kept, and are old tomorrow. */
export function describeDateRange({ startDate, endDate }: OrderFilters): string | undefined {
  // No range at all gives undefined rather than an empty text.
  if (!startDate && !endDate) return undefined
  const days = [startDate, endDate].map((date) => (date ? formatDate(date) : ''))
  // One day as both start and end is written once. With only a start, 至 follows the day; with only
  // an end, it comes before it.
  return days[0] === days[1] ? days[0] : days.join(' 至 ')
}
