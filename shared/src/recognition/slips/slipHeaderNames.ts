/** The words with which suppliers head the columns of a slip, misreadings of the recogniser included. */

import { wordList } from '../text/wordList'

export const PURCHASE_OCR_CANONICAL_STYLE = '款号'
export const PURCHASE_OCR_CANONICAL_DESCRIPTOR = '名称'
export const PURCHASE_OCR_CANONICAL_PRODUCT = '商品'

const COLUMNS = [
  '款号',
  '名称',
  '商品',
  '数量',
  '单价',
  '金额',
  '小计',
  '合计',
  '颜色',
  '尺码',
  '品牌',
  '序',
  '备注',
] as const

export type PurchaseOcrColumn = (typeof COLUMNS)[number]

const SPELLINGS: Readonly<Record<PurchaseOcrColumn, readonly string[]>> = {
  款号: wordList('款号, 货号, 货名, 款号/货号, 货号/品名, 软号'),
  名称: wordList(`
    名称, 商品名称, 商品名, 品名, 古称, 音你, 音称, 会际, 育标, 音标, 名标, 台称, 育称, 名除, 吉称
  `),
  商品: wordList('商品, 面品, 高品, 局品'),
  数量: wordList('数量, 敷量, 数, 量, 数重, 数最, 数星, 教量'),
  单价: wordList('单价, 进价, 批发价, 含税单价, 单伦, 票价'),
  金额: wordList('金额, 金领, 全额'),
  小计: wordList('小计, 小it, 小让, 小, 小针, 小汁'),
  合计: wordList('合计, 合it'),
  颜色: wordList('颜色'),
  尺码: wordList('尺码, 尺寸, 规格, 多规格'),
  品牌: wordList('品牌'),
  序: wordList('序, 序号'),
  备注: wordList('备注, 鱼注'),
}

export const PURCHASE_OCR_COLUMN_MAPPINGS: Readonly<Record<string, PurchaseOcrColumn>> =
  Object.fromEntries(
    COLUMNS.flatMap((column) => SPELLINGS[column].map((spelling) => [spelling, column])),
  )

export const PURCHASE_OCR_ALLOWED_TABLE_HEADERS: ReadonlySet<string> = new Set(COLUMNS)

/** Customer and debt fields of a slip's head or foot: never goods. */
export const PURCHASE_OCR_REJECTED_TABLE_HEADER_NAMES = wordList(
  '客户名称, 客户电话, 客户地址, 累计欠款, 上次欠款, 本单欠款',
)

/** The row of a slip that holds most of these words is its header. */
export const PURCHASE_OCR_HEADER_KEYWORDS = wordList(
  '款号, 货号, 数量, 单价, 金额, 小计, 合计, 颜色, 尺码, 规格, 多规格',
)

/** Neighbouring headers that the recogniser merges, and the two that they stand for. */
export const PURCHASE_OCR_SPLIT_PATTERNS: Readonly<Record<string, readonly [string, string]>> = {
  商品颜色: ['商品', '颜色'],
  颜色数量: ['颜色', '数量'],
  数量单价: ['数量', '单价'],
  单价金额: ['单价', '金额'],
  单价小计: ['单价', '小计'],
  单价合计: ['单价', '合计'],
  序号款号: ['序号', '款号'],
  款号名称: ['款号', '名称'],
  款号颜色: ['款号', '颜色'],
  名称数量: ['名称', '数量'],
  货号颜色: ['货号', '颜色'],
  颜色尺码: ['颜色', '尺码'],
  尺码数量: ['尺码', '数量'],
  颜色件数: ['颜色', '数量'],
  尺码件数: ['尺码', '数量'],
  '颜色/数量': ['颜色', '数量'],
  '尺码/数量': ['尺码', '数量'],
  '颜色/件数': ['颜色', '数量'],
  '尺码/件数': ['尺码', '数量'],
}

/** Columns whose value may hold a whole product written together: style number, name, colour. */
export const PURCHASE_OCR_COMPACT_VALUE_HEADERS: ReadonlySet<string> = new Set([
  PURCHASE_OCR_CANONICAL_STYLE,
  PURCHASE_OCR_CANONICAL_PRODUCT,
])

export const PURCHASE_OCR_STYLE_FIELD_NAMES = inChineseOrder(SPELLINGS.款号)
export const PURCHASE_OCR_PRODUCT_FIELD_NAMES = inChineseOrder(SPELLINGS.商品)
export const PURCHASE_OCR_DESCRIPTOR_FIELD_NAMES = inChineseOrder(SPELLINGS.名称)
export const PURCHASE_OCR_DESCRIPTOR_FIELD_NAME_SET: ReadonlySet<string> = new Set(
  PURCHASE_OCR_DESCRIPTOR_FIELD_NAMES,
)

/** A field under one of these names carries the first segment of the product code. */
export const PURCHASE_OCR_TAG_LINE_FIELD_NAMES = inChineseOrder([
  ...SPELLINGS.款号,
  ...SPELLINGS.商品,
])
export const PURCHASE_OCR_STYLE_FIELD_NAME_SET: ReadonlySet<string> = new Set(
  PURCHASE_OCR_TAG_LINE_FIELD_NAMES,
)
export const PURCHASE_OCR_STYLE_HEADER_NAMES = PURCHASE_OCR_STYLE_FIELD_NAME_SET

export const PURCHASE_OCR_FIELD_LABEL_CORRECTIONS = inChineseOrder(
  COLUMNS.flatMap((column) => SPELLINGS[column].filter((spelling) => spelling !== column)),
)

/** Labels that stand on hang tags only: further item numbers, and words that merely end a value. */
export const PURCHASE_OCR_HANGTAG_EXTRA_LABELS = {
  itemNo: ['商品编号'],
  fieldCut: ['商品款号'],
} as const

export const PURCHASE_OCR_HANGTAG_STYLE_LABELS = PURCHASE_OCR_STYLE_FIELD_NAMES.filter(
  (name) => name === '款号' || name === '软号',
)
export const PURCHASE_OCR_HANGTAG_ITEM_NO_LABELS = inChineseOrder([
  '货号',
  ...PURCHASE_OCR_HANGTAG_EXTRA_LABELS.itemNo,
])
export const PURCHASE_OCR_HANGTAG_DESCRIPTOR_LABELS = PURCHASE_OCR_DESCRIPTOR_FIELD_NAMES.filter(
  (name) => !/[/／]/.test(name),
)

/** What stands under these names is no part of a product code. */
export const DEFAULT_PURCHASE_OCR_EXCLUDED_FIELD_NAMES = wordList(
  '序号, 序, 描述, 数量, 件数, 单价, 小计, 合计, 金额, 备注, 库位, 颜色, 尺码, 多规格, 品牌',
)

export const PURCHASE_OCR_SEQUENCE_HEADER_NAMES = ['序', '序号'] as const

/** A column under one of these can't be an unnamed style column. */
export const PURCHASE_OCR_STYLE_INFERENCE_EXCLUDED_CANONICALS: ReadonlySet<string> = new Set([
  ...DEFAULT_PURCHASE_OCR_EXCLUDED_FIELD_NAMES,
  ...PURCHASE_OCR_REJECTED_TABLE_HEADER_NAMES,
  PURCHASE_OCR_CANONICAL_DESCRIPTOR,
  PURCHASE_OCR_CANONICAL_PRODUCT,
])

function inChineseOrder(names: readonly string[]): readonly string[] {
  return [...new Set(names)].sort((a, b) => a.localeCompare(b, 'zh-Hans-CN'))
}
