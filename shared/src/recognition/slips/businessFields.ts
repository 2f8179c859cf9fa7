/** The cells of a slip's line as fields of a purchase: without marks, and with numbers in place of texts. */

import { lineAmount } from '../../money/cents'
import { isWritableUnitPrice } from '../../money/unitPrice'
import {
  normalizeOcrHandwrittenDecimalInput,
  parseHandwrittenPrice,
  parsePurchaseOcrQuantity,
  readHandwrittenQuantity,
} from './handwrittenNumbers'

export interface FieldCorrection {
  readonly field: string
  readonly original: string
  readonly corrected: string | number | undefined
  readonly reason: string
}

export interface BusinessFields {
  readonly texts: ReadonlyMap<string, string>
  /** Of the numeric fields that the line has; undefined for a price that can't be read. */
  readonly numbers: ReadonlyMap<string, number | undefined>
  readonly isReturn: boolean
  readonly corrections: readonly FieldCorrection[]
  readonly warnings: readonly string[]
}

type DataIssue = 'both_invalid' | 'invalid_quantity' | 'invalid_price'

export const PURCHASE_OCR_SUSPECTED_RETURN_MARKER_WARNING = '款号含退货标记，请确认是否为退货行'
export const DATA_ISSUE_MESSAGES: Readonly<Record<DataIssue, string>> = {
  both_invalid: '数量和单价都无效',
  invalid_quantity: '数量无效或为0',
  invalid_price: '单价无效或为0',
}

type Mark = readonly [pattern: RegExp, label: string]

const STYLE_FIELDS: readonly string[] = ['款号', '货号', '商品编号', '编号', '条码']
const REMARK_FIELDS: readonly string[] = ['备注', '说明', '类型', '摘要']
const NUMERIC_FIELDS: readonly string[] = ['数量', '单价', '金额', '小计', '合计']
const NUMERAL = '[\\d一二两三四五六七八九十半]'
const PERIOD = `(?<!第${NUMERAL}*)${NUMERAL}\\s?(?:天|周|个月)`
/** Behind 不, 支持, 三天内 or 7天 it is said what may come back; on 第三天 it did. */
const NO_TERMS = `(?<![不可能包保以予由绝持受许未没]|[天日周月]内|${PERIOD})`
/** 退2件 says that the others stayed. */
const RETURN_REMARK = new RegExp(`${NO_TERMS}退(?:[货款回换]|(?!\\p{Script=Han}|\\s?\\d))`, 'u')
/** The user is asked; 退潮蓝 is a colour. */
const RETURN_MARK = new RegExp(`${NO_TERMS}退(?![潮休色红])`, 'u')
const CURRENCY_SIGNS = ['¥', '￥', '$', '元', '€', '£']

/** Suppliers close them with whatever bracket comes. */
const RETURN_NOTE = '[\\[【(（][^\\]】)）]*退[^\\]】)）]*[\\]】)）]'
const RETURN_MARKS: readonly Mark[] = [
  [new RegExp(`^${RETURN_NOTE}\\s*`), '前缀括号退货标记'],
  [new RegExp(`\\s*${RETURN_NOTE}$`), '后缀括号退货标记'],
  [/^退货(?=[A-Za-z\d])/, '前缀退货标记'],
  [/^退(?=[A-Za-z\d])/, '前缀退货标记'],
  [/退货$/, '后缀退货标记'],
  [/(?<=[A-Za-z\d])退$/, '后缀退货标记'],
]
const GOODS_MARKS: readonly Mark[] = [
  [/^补(?=[A-Za-z\d])/, '补货标记'],
  [/^新(?=[A-Za-z\d])/, '新品标记'],
  [/(?:\s*[(（]续[)）]|(?<=[A-Za-z\d]\s*)续)$/, '续页标记'],
]
const LEADING_NOTES: readonly Mark[] = [
  [/^\[[^\]]*\]/, '方括号标记'],
  [/^【[^】]*】/, '全角方括号标记'],
  [/^\([^)]*\)/, '圆括号标记'],
  [/^（[^）]*）/, '全角圆括号标记'],
]

export function processBusinessFields(row: ReadonlyMap<string, string>): BusinessFields {
  const isReturn = detectReturnFlag(row)
  const texts = new Map<string, string>()
  const numbers = new Map<string, number | undefined>()
  const corrections: FieldCorrection[] = []
  for (const [field, original] of row) {
    const { value, reason } = cleanBusinessPrefixes(original, field)
    texts.set(field, value)
    if (reason) corrections.push({ field, original, corrected: value, reason })
    if (!NUMERIC_FIELDS.includes(field)) continue
    const number = parseBusinessNumber(value, field)
    numbers.set(field, number.value ?? (field === '单价' ? undefined : 0))
    if (number.reason) {
      corrections.push({ field, original: value, corrected: number.value, reason: number.reason })
    }
  }
  const isSuspected =
    !isReturn &&
    [...row].some(([field, text]) => !REMARK_FIELDS.includes(field) && RETURN_MARK.test(text))
  return {
    texts,
    numbers,
    isReturn,
    corrections,
    warnings: [
      ...(isReturn ? ['检测到退货行'] : []),
      ...(isSuspected ? [PURCHASE_OCR_SUSPECTED_RETURN_MARKER_WARNING] : []),
    ],
  }
}

export function isPurchaseOcrStyleIdentifierField(field: string): boolean {
  return STYLE_FIELDS.includes(field)
}

/** Trimmed, and without what the supplier noted beside the value. */
export function cleanBusinessPrefixes(
  text: string,
  field: string,
): { readonly value: string; readonly reason: string } {
  const isStyle = isPurchaseOcrStyleIdentifierField(field)
  const marks = isStyle ? [...RETURN_MARKS, ...GOODS_MARKS, ...LEADING_NOTES] : LEADING_NOTES
  const reasons: string[] = []
  let value = text.trim()
  for (const [pattern, label] of marks) {
    const mark = pattern.exec(value)?.[0]
    if (!mark) continue
    value = value.replace(pattern, '').trim()
    reasons.push(`移除${label}: "${mark}"`)
  }
  return { value, reason: reasons.join('; ') }
}

/** The one number that a field holds, and what had to be overlooked to read it. */
export function parseBusinessNumber(
  text: string,
  field = '',
): { readonly value: number | undefined; readonly reason: string } {
  const value = field === '数量' ? readHandwrittenQuantity(text) : parseHandwrittenPrice(text)
  if (value === undefined) return UNREADABLE
  if (field === '数量' && /[x×*=＝(（]/i.test(text)) return { value, reason: '按算式计算数量' }
  const reasons = [
    ...CURRENCY_SIGNS.filter((sign) => text.includes(sign)).map((sign) => `移除货币符号: ${sign}`),
    ...(/[,，]\d{3}/.test(text) ? ['移除千分位'] : []),
    ...(normalizeOcrHandwrittenDecimalInput(text) === text ? [] : ['规范手写小数分隔符']),
    ...(/[约共退件条套双个]/.test(text) ? ['移除非数字字符'] : []),
  ]
  return { value, reason: reasons.join('; ') }
}

const UNREADABLE = { value: undefined, reason: '无效数字，保持空值' }

export function checkDataQuality(
  quantity: number,
  unitPrice: number | undefined,
): DataIssue | undefined {
  const hasQuantity = Number.isSafeInteger(quantity) && quantity > 0
  if (isWritableUnitPrice(unitPrice)) return hasQuantity ? undefined : 'invalid_quantity'
  return hasQuantity ? 'invalid_price' : 'both_invalid'
}

/** What is wrong with the amount on the slip; undefined when it is what the goods cost. */
export function validateBusinessAmount(
  quantity: number,
  unitPrice: number | undefined,
  amount: number,
): string | undefined {
  const calculated = lineAmount(unitPrice ?? 0, quantity)
  if (isSameSlipAmount(calculated, amount)) return undefined
  const price = unitPrice ?? '未识别'
  const difference = Math.abs(calculated - amount).toFixed(2)
  return `金额不匹配: ${quantity}×${price}=${calculated}, 实际${amount}, 差额${difference}`
}

/** Up to one cent, and what doubles add to it. */
export function isSameSlipAmount(amount: number, other: number): boolean {
  return Math.abs(amount - other) <= 0.01 + 1e-9
}

function detectReturnFlag(row: ReadonlyMap<string, string>): boolean {
  const isNegative = parsePurchaseOcrQuantity(row.get('数量') ?? '') < 0
  return isNegative || REMARK_FIELDS.some((field) => isReturnRemark(row.get(field) ?? ''))
}

export function isReturnRemark(text: string): boolean {
  return RETURN_REMARK.test(text)
}
