/**
 * How receipts and payments are numbered.
 *
 * Money taken with a document is numbered after it: order SO-7 has receipt RCT-SO-7. Any other
 * receipt has a source number of its own (REC-…), which no document can have, and is numbered
 * RCT-REC-…; its `referenceNo` names the documents it settles or, when there are none, that
 * source number. Voiding writes a second record, RCT-CAN-…, over the same source number.
 */

import type { ReversedFlowVoidedRule } from '../sync/tables/manifest'
import type { LedgerAction } from './enums'
import { MONEY_PREFIXES } from './moneyPrefixes'

export type ReverseNumberRule = Omit<ReversedFlowVoidedRule, 'kind'>

/** Prefixes for the bill-number generator: the source numbers of money that no document brought in or paid out. */
export const STANDALONE_RECEIPT_PREFIX = 'REC'
export const STANDALONE_PAYMENT_PREFIX = 'PAY'

interface FinanceNumbering {
  readonly create: string
  readonly cancel: string
  /** The documents at which this money can be taken or paid, known by their own prefixes. */
  readonly document: RegExp
}

const RECEIPTS: FinanceNumbering = { ...MONEY_PREFIXES.receipts, document: /^(SO|EX)/i }
const PAYMENTS: FinanceNumbering = { ...MONEY_PREFIXES.payments, document: /^PO/i }

export function buildReceiptBillNo(sourceBillNo: string, action: LedgerAction = 'create'): string {
  return buildBillNo(RECEIPTS, sourceBillNo, action)
}

export function buildPaymentBillNo(sourceBillNo: string, action: LedgerAction = 'create'): string {
  return buildBillNo(PAYMENTS, sourceBillNo, action)
}

/** The number of the receipt taken with a document; nothing for a number at which no receipt is taken. */
export function tryBuildReceiptBillNo(
  documentBillNo: string,
  action: LedgerAction = 'create',
): string | undefined {
  return tryBuildBillNo(RECEIPTS, documentBillNo, action)
}

export function tryBuildPaymentBillNo(
  documentBillNo: string,
  action: LedgerAction = 'create',
): string | undefined {
  return tryBuildBillNo(PAYMENTS, documentBillNo, action)
}

export function normalizeReceiptSourceBillNo(billNo: string): string {
  return sourceNumber(RECEIPTS, billNo)
}

export function normalizePaymentSourceBillNo(billNo: string): string {
  return sourceNumber(PAYMENTS, billNo)
}

/** By the table of the money. */
export const MONEY_NUMBERS = {
  receipts: { sourceOf: normalizeReceiptSourceBillNo, numberOf: buildReceiptBillNo },
  payments: { sourceOf: normalizePaymentSourceBillNo, numberOf: buildPaymentBillNo },
} as const

export type MoneyTable = keyof typeof MONEY_NUMBERS

/** Of a receipt, payment or expense and of what voids it, by either of them. */
export function numbersOfMoney(table: NumberedMoneyTable, billNo: string) {
  const { create, cancel } = MONEY_PREFIXES[table]
  const source = withoutPrefix(billNo, [cancel, create])
  return { source, original: create + source, reversal: cancel + source }
}

export type NumberedMoneyTable = keyof typeof MONEY_PREFIXES

export function isNumberedMoney(table: string): table is NumberedMoneyTable {
  return Object.hasOwn(MONEY_PREFIXES, table)
}

export function isMoneyTable(table: string): table is MoneyTable {
  return Object.hasOwn(MONEY_NUMBERS, table)
}

/** Every number under which rows may point at the receipt or at the record that voids it. */
export function receiptBillNoAliases(sourceBillNo: string): readonly string[] {
  return aliases(RECEIPTS, sourceBillNo)
}

export function paymentBillNoAliases(sourceBillNo: string): readonly string[] {
  return aliases(PAYMENTS, sourceBillNo)
}

/**
 * The numbers under which a receipt's or payment's own effects are recorded. The number of the
 * document it was taken with is not one: the goods and debts recorded there are the document's.
 */
export function financeDocumentBillNoAliases(table: string, billNo: string): readonly string[] {
  const numbering = numberingOf(table)
  if (!numbering || billNo === '') return []
  return aliases(numbering, billNo).filter((alias) => !numbering.document.test(alias))
}

/** The number of the record that voids a receipt, payment or expense. */
export function buildReverseFlowBillNo(rule: ReverseNumberRule, billNo: string): string {
  return rule.reversePrefix + withoutPrefix(billNo, rule.sourcePrefixes)
}

export function isDeterministicReverseBillNo(billNo: string): boolean {
  return Object.values(MONEY_PREFIXES).some(({ cancel }) => billNo.startsWith(cancel))
}

/** The documents that a receipt was taken with or settles. */
export function resolveReceiptLinkedBillNos(
  billNo: string | undefined,
  referenceNo: string | undefined,
): readonly string[] {
  return linkedBillNos(RECEIPTS, billNo, referenceNo)
}

export function resolvePaymentLinkedBillNos(
  billNo: string | undefined,
  sourceBillNo: string | undefined,
  referenceNo: string | undefined,
): readonly string[] {
  return linkedBillNos(PAYMENTS, billNo || sourceBillNo, referenceNo)
}

/** True when a receipt's link names the receipt itself instead of a document it settles. */
export function isReceiptSelfLink(receiptBillNo: string, linkedBillNo: string): boolean {
  return isSelfLink(RECEIPTS, receiptBillNo, linkedBillNo)
}

function buildBillNo(numbering: FinanceNumbering, billNo: string, action: LedgerAction): string {
  return numbering[action] + sourceNumber(numbering, billNo)
}

function tryBuildBillNo(
  numbering: FinanceNumbering,
  documentBillNo: string,
  action: LedgerAction,
): string | undefined {
  const billNo = documentBillNo.trim()
  return numbering.document.test(billNo) ? buildBillNo(numbering, billNo, action) : undefined
}

function sourceNumber(numbering: FinanceNumbering, billNo: string): string {
  return withoutPrefix(billNo, [numbering.cancel, numbering.create])
}

/** The longer prefix holds the shorter one, so it is listed and taken off first. */
function withoutPrefix(billNo: string, prefixes: readonly string[]): string {
  const prefix = prefixes.find((candidate) => billNo.startsWith(candidate)) ?? ''
  return billNo.slice(prefix.length)
}

function aliases(numbering: FinanceNumbering, billNo: string): readonly string[] {
  const source = sourceNumber(numbering, billNo)
  return source === '' ? [] : [source, numbering.create + source, numbering.cancel + source]
}

function numberingOf(table: string): FinanceNumbering | undefined {
  if (table === 'receipts') return RECEIPTS
  return table === 'payments' ? PAYMENTS : undefined
}

function linkedBillNos(
  numbering: FinanceNumbering,
  billNo = '',
  referenceNo = '',
): readonly string[] {
  const named = parseCommaSeparatedBillNos(referenceNo)
  const documents = named.filter((linked) => !isSelfLink(numbering, billNo, linked))
  if (named.length > 0) return documents
  const source = sourceNumber(numbering, billNo)
  return numbering.document.test(source) ? [source] : []
}

function isSelfLink(numbering: FinanceNumbering, billNo: string, linkedBillNo: string): boolean {
  if (linkedBillNo === billNo) return true
  if (numbering.document.test(linkedBillNo)) return false
  return sourceNumber(numbering, linkedBillNo) === sourceNumber(numbering, billNo)
}

export function parseCommaSeparatedBillNos(text: string | undefined): readonly string[] {
  const billNos = (text ?? '').split(LIST_COMMA).map((billNo) => billNo.trim())
  return [...new Set(billNos)].filter((billNo) => billNo !== '')
}

export function referenceNoCommaListContainsBillNo(referenceNo: string, billNo: string): boolean {
  return parseCommaSeparatedBillNos(referenceNo).includes(billNo)
}

/** The list with one number changed and all else as it was; nothing when it doesn't hold the number. */
export function replaceBillNoInCommaSeparatedReference(
  reference: string,
  oldBillNo: string,
  newBillNo: string,
): string | undefined {
  if (!referenceNoCommaListContainsBillNo(reference, oldBillNo)) return undefined
  return reference.replace(LIST_ENTRY, (entry) =>
    entry.trim() === oldBillNo ? entry.replace(oldBillNo, () => newBillNo) : entry,
  )
}

const LIST_COMMA = /[,，]/
const LIST_ENTRY = /[^,，]+/g
