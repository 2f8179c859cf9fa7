/** The rows behind the sales figures: documents, products or staff, one kind at a time. */

import type { ReadPackDisplayContext } from '@corvane/shared/catalog'
import { useMemo, useState } from 'react'
import { reportMetricLabels } from '../../queries/reports/metricLabels'
import { LOCAL_DATA_QUERY_ROOT } from '../../queries/reports/queryRoots'
import { readSalesOrders } from '../../queries/reports/salesOrders'
import { getProductSalesRanking } from '../../queries/reports/salesRanking'
import type { StaffDocument } from '../../queries/reports/staffDocuments'
import { readStaffSales, type StaffSales } from '../../queries/reports/staffSales'
import { useVisibleSalesCreator } from '../../screenData/lists/useVisibleSalesCreator'
import { useReadPackDisplayMap } from '../../screenData/products/useReadPackDisplayMap'
import type { SortableListHeaderProps } from '../SortableListHeader'
import { ORDER_SORTS, PRODUCT_SORTS } from '../sorts'
import { type ReportAnswer, type ReportScope, usePagedReport, useReport } from '../useReport'

export const SALES_VIEWS = [
  { key: 'orders', label: '单据' },
  { key: 'products', label: '商品' },
  { key: 'staff', label: '店员' },
] as const

export type SalesView = (typeof SALES_VIEWS)[number]['key']

/**
 * Taken from the reader's result, so a change there shows up here as a type error.
 */
type SoldProduct = Awaited<ReturnType<typeof getProductSalesRanking>>[number]

/**
 * `key` is common to all kinds, so the list can identify a row without knowing which kind it is.
 */
export type SalesRowData = { readonly key: string } & (
  | { readonly kind: 'order'; readonly item: StaffDocument }
  | {
      readonly kind: 'staff'
      readonly item: StaffSales
      readonly rank: number
      /** Whether the user may see the documents. */
      readonly opens: boolean
    }
  | {
      readonly kind: 'product'
      readonly item: SoldProduct
      readonly rank: number
      readonly pack: ReadPackDisplayContext | undefined
    }
)

/**
 * Passed to the ranking as its limit. Getting exactly this many products back also brings up the
 * hint that only the first 100 are listed.
 */
const MOST_PRODUCTS = 100

/**
 * Declares all three reports on each render, as hooks must be, but enables only the one for the
 * current view. That report's data is mapped to rows with a `kind`, and its remaining state is
 * passed through. The sort choices live here, so they survive a change of view.
 */
export function useSalesRows(view: SalesView, scope: ReportScope) {
  const [orderSort, setOrderSort] = useState<'date' | 'amount'>('date')
  const [productSort, setProductSort] = useState<'quantity' | 'amount'>('quantity')
  const createdBy = useVisibleSalesCreator()
  // Narrows the orders to one creator when `createdBy` is set; products and staff are read with
  // the plain scope. The memo keeps the object the same until one of its parts changes.
  const seen = useMemo(() => ({ ...scope, createdBy }), [scope, createdBy])
  const root = LOCAL_DATA_QUERY_ROOT.salesReport
  const orders = usePagedReport({
    root,
    what: `orders by ${orderSort}`,
    scope: seen,
    enabled: view === 'orders',
    // `sortBy` must be the sort named in `what`, or one ordering would be kept under the other's
    // name.
    read: (database, asked, part) =>
      readSalesOrders(database, asked, { sortBy: orderSort, ...part }),
    placeOf: ({ salesAmount, billDate, billNo }) => ({ amount: salesAmount, billDate, billNo }),
  })
  const products = useReport({
    root,
    what: `products by ${productSort}`,
    scope,
    enabled: view === 'products',
    read: (database, asked) => getProductSalesRanking(database, asked, productSort, MOST_PRODUCTS),
  })
  const staff = useReport({
    root,
    what: 'staff',
    scope,
    enabled: view === 'staff',
    read: readStaffSales,
  })
  // Memoised so that the pack lookup gets the same array until the products change. Missing data
  // gives an empty list of ids.
  const productIds = useMemo(
    () => (products.data ?? []).map(({ productBusinessId }) => productBusinessId),
    [products.data],
  )
  const packs = useReadPackDisplayMap(productIds, scope.tenantId)

  // Works because the property names are exactly the SalesView keys; a new view needs a report
  // here under the same name.
  const shown = { orders, products, staff }[view]
  // Missing data stays undefined instead of becoming an empty list. `packs` is a dependency
  // because pack details can arrive after the products, and the rows must then be rebuilt. Ranks
  // count from 1 in the order the reader returned.
  const data = useMemo((): readonly SalesRowData[] | undefined => {
    if (view === 'orders') {
      return orders.data?.map((item) => ({ kind: 'order', key: item.id, item }))
    }
    if (view === 'staff') {
      return staff.data?.map((item, index) => {
        // With `createdBy` 'u1' only the row of 'u1' opens; without it each row does, except
        // 'unknown', which stands for no particular staff member.
        const opens = item.staffId !== 'unknown' && (!createdBy || createdBy === item.staffId)
        return { kind: 'staff', key: item.staffId, item, rank: index + 1, opens }
      })
    }
    return products.data?.map((item, index) => {
      const { productBusinessId } = item
      const pack = packs.get(productBusinessId)
      return { kind: 'product', key: productBusinessId, item, rank: index + 1, pack }
    })
  }, [view, orders.data, products.data, staff.data, packs, createdBy])
  // `data` is spread last to replace the raw rows, while the other fields stay those of the report
  // shown.
  const rows: ReportAnswer<readonly SalesRowData[]> = { ...shown, data }

  const sortings: Readonly<Record<SalesView, SortableListHeaderProps<string>>> = {
    orders: {
      title: '销售单',
      hint: createdBy
        ? `${reportMetricLabels.salesOrdersListHint}；只列您自己开的`
        : reportMetricLabels.salesOrdersListHint,
      sorts: ORDER_SORTS,
      sort: orderSort,
      // Ignores the key it is handed and flips between the two values, so a third sort would never
      // be reached this way.
      onSort: () => setOrderSort(orderSort === 'date' ? 'amount' : 'date'),
    },
    products: {
      title: '商品排行',
      hint: productIds.length === MOST_PRODUCTS ? `只列前 ${MOST_PRODUCTS} 款` : undefined,
      sorts: PRODUCT_SORTS,
      sort: productSort,
      onSort: () => setProductSort(productSort === 'quantity' ? 'amount' : 'quantity'),
    },
    staff: { title: '店员业绩', hint: reportMetricLabels.staffRankingHint },
  }
  // Only orders are read in parts; the other views hand out no `readMore`.
  return {
    rows,
    readMore: view === 'orders' ? orders.readMore : undefined,
    sorting: sortings[view],
  }
}
