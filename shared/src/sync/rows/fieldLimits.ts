/** Finds what won't fit the server's columns before a record is pushed. */

import { fitsDecimalBounds, formatDecimalBoundsMessage } from '../../money/decimalBounds'
import {
  type DecimalLimit,
  SYNC_FIELD_DECIMAL_LIMITS,
  SYNC_FIELD_MAX_LENGTHS,
} from './fieldLimitTables'
import { ownValue } from './ownValue'

type SyncRecord = Readonly<Record<string, unknown>>
export type FieldReport = (field: string, message: string) => void

const FIELD_LABELS: Readonly<Record<string, string>> = {
  billNo: '单据号',
  code: '编码',
  name: '名称',
  pinyin: '拼音',
  email: '邮箱',
  memberNo: '会员编号',
  customerName: '客户名称',
  supplierName: '供应商名称',
  productCode: '商品货号',
  sku: 'SKU',
  colorName: '颜色',
  sizeName: '尺码',
  barcode: '条码',
  supplierProductCode: '供应商货号',
  referenceNo: '关联单号',
  referenceType: '关联类型',
  expenseType: '费用类型',
  payee: '收款人',
  title: '标题',
  authorRegion: '地区',
  authorCity: '城市',
  marketplace: '市场',
  category: '分类',
  username: '用户名',
  contact: '联系人',
  bankName: '开户行',
  bankAccount: '银行账号',
  phone: '手机号',
  mobile: '手机',
  status: '状态',
  eventType: '事件类型',
  paymentMethod: '支付方式',
  discount: '折扣',
  minAmount: '最低金额',
  pointsRate: '积分比例',
  creditLimit: '信用额度',
  costPrice: '进价',
  retailPrice: '售价',
  price1: '价格1',
  price2: '价格2',
  price3: '价格3',
  supplierPrice: '供应商价格',
  totalQuantity: '总数量',
  totalAmount: '总金额',
  paidAmount: '已付金额',
  discountAmount: '优惠金额',
  finalAmount: '应收应付金额',
  quantity: '数量',
  unitPrice: '单价',
  amount: '金额',
  unitCostSnapshot: '成本单价',
  unitCost: '成本单价',
  totalCost: '总成本',
  returnTotalAmount: '退货金额',
  outTotalAmount: '换出金额',
  netAmount: '差额',
  bookQuantity: '账面数量',
  actualQuantity: '实际数量',
  diffQuantity: '差异数量',
  diffAmount: '差异金额',
  depositAmount: '预存金额',
  creditAmount: '欠款金额',
  currentQuantity: '当前数量',
  deficit: '缺货数量',
}

/** Cost fields also arrive under their column names. */
const DECIMAL_FIELD_ALIASES: Readonly<Record<string, string>> = {
  totalCost: 'total_cost',
  unitCost: 'unit_cost',
  unitCostSnapshot: 'unit_cost_snapshot',
}

export function validateSyncRecordFieldLengths(
  table: string,
  record: SyncRecord,
  report: FieldReport,
): void {
  const limits = ownValue<Readonly<Record<string, number>>>(SYNC_FIELD_MAX_LENGTHS, table) ?? {}
  for (const [field, max] of Object.entries(limits)) {
    const value = record[field]
    if (typeof value !== 'string' || value.length <= max) continue
    report(
      field,
      `${labelOf(field)}内容过长（当前 ${value.length} 个字符，最多 ${max} 个字符），请缩短后重试。`,
    )
  }
}

export function validateSyncRecordDecimalBounds(
  table: string,
  record: SyncRecord,
  report: FieldReport,
): void {
  const limits =
    ownValue<Readonly<Record<string, DecimalLimit>>>(SYNC_FIELD_DECIMAL_LIMITS, table) ?? {}
  for (const [field, { precision, scale }] of Object.entries(limits)) {
    const value = record[field] ?? record[DECIMAL_FIELD_ALIASES[field] ?? field]
    if (value === undefined || value === null) continue
    const decimal = readDecimal(value)
    if (!Number.isFinite(decimal)) report(field, `${labelOf(field)}必须是有效数字`)
    else if (!fitsDecimalBounds(decimal, precision, scale)) {
      report(field, formatDecimalBoundsMessage(labelOf(field), precision, scale))
    }
  }
}

function labelOf(field: string): string {
  return ownValue(FIELD_LABELS, field) ?? field
}

/** The number that the server would store: texts are read whole, an empty one as 0; NaN for the rest. */
export function readDecimal(value: unknown): number {
  if (typeof value === 'number') return value
  if (typeof value === 'string' || typeof value === 'boolean') return Number(value)
  return Number.NaN
}
