/** Work that goes or has gone, in the words of the shop. */

import { DOCUMENT_NAMES } from '@corvane/shared/ledger'
import { isDeletedSupplierName } from '@corvane/shared/sync'
import { inShopWords } from '../../settings/specAxisLabels'
import type { DiscardedWork } from '../withdrawal'

const SHOWN_AT_ONCE = 8

const TABLE_LABELS: Readonly<Record<string, string>> = {
  ...DOCUMENT_NAMES,
  sales_drafts: '挂单',
  partner_ar_flows: '期初余额',
  stock_movements: '期初库存',
  customers: '客户',
  suppliers: '供应商',
  products: '商品',
  product_skus: '商品',
  product_suppliers: '进货价',
  product_sku_suppliers: '进货价',
  product_unit_conversions: '包装换算',
  product_categories: '分类',
  brands: '品牌',
  colors: '颜色',
  sizes: '尺码',
  warehouse_locations: '库位',
  member_levels: '会员等级',
  customer_tags: '客户标签',
}

const PARTS = {
  entry: '',
  change: ' 的修改',
  removal: ' 的删除',
  cancellation: ' 的作废',
  number: ' 的单号',
  merged: '',
  returned: '',
  sold_twice: '',
  recount: '',
} as const

export function nameWork({ what, table, name }: DiscardedWork): string {
  const kind = inShopWords(TABLE_LABELS[table] ?? '资料')
  const known = isDeletedSupplierName(name) ? '' : name
  return `${[kind, known].join(' ').trim()}${PARTS[what]}`
}

/** One name in each line, and of a long list how long it is. */
export function listWorks(works: readonly DiscardedWork[]): string {
  const names = works.slice(0, SHOWN_AT_ONCE).map(nameWork)
  const isLonger = works.length > SHOWN_AT_ONCE
  return [...names, ...(isLonger ? [`等共 ${works.length} 项`] : [])].join('\n')
}
