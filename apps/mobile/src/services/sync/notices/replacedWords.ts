import { formatAmountCompact, formatCurrencyCompact } from '@corvane/shared/money'
import type { ReplacedValue } from '../withdrawal'

const LABELS: Readonly<Record<ReplacedValue['field'], string>> = {
  name: '名称',
  phone: '手机号',
  address: '地址',
  remark: '备注',
  tags: '标签',
  category_id: '分类',
  brand_id: '品牌',
  barcode: '条码',
  cost_price: '进价',
  retail_price: '售价',
  images: '图片',
  description: '描述',
  supplier_price: '进货价',
  supplier_product_code: '供应商货号',
  pack_ratio: '每包件数',
  pack_unit_name: '包装单位',
  // The thing itself is the figure.
  opening: '',
}

/** What was entered here, and what stands in its place. */
export function describeReplaced({ field, own, kept }: ReplacedValue): string {
  // Nobody can read a picture's reference.
  if (field === 'images') return '图片：未采用本机图片'
  const [before, after] = [own, kept].map((value) => describeValue(field, value))
  return [LABELS[field], `${before} → ${after}`].filter(Boolean).join('：')
}

function describeValue(field: string, value: string | number | undefined): string {
  if (value === undefined) return '未填'
  if (typeof value === 'string') return value
  return field.endsWith('_price') ? formatCurrencyCompact(value) : formatAmountCompact(value)
}
