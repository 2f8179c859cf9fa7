/** What people say of the money for goods that leave the shop: what each of them brings back, and when. */

import { isReturn, type Page } from '../page'
import { AMOUNT, END } from './amounts'
import { NUMBER, UNIT } from './spokenNumbers'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'

export function readRefundWords(page: Page): readonly WordReader<ScreenWord>[] {
  const ofSupplier = [
    readTheirDebt,
    readAtCost,
    readRefundOfEach,
    readRefund,
    readBoughtFor,
    readTotal,
  ]
  return [...(isReturn(page) ? ofSupplier : []), readSetOff, ...readDebtOf, readBehindAmount]
}

/** "退价只给五十" */
const readRefund = readPattern<ScreenWord>(
  new RegExp(`退(?:货|款|的)?价(?:格|钱)?(?:只|就|按|给|算|是)*(?=${NUMBER})`),
  KNOWN - 1,
  () => ({ kind: 'priceName', role: 'price' }),
)

/** "当初一百二进的，退也按一百二": what was paid then, and what is given back now */
const readBoughtFor = readPattern<ScreenWord>(
  new RegExp(
    `(?:当[初时]|那时候?|上次|原来)?是?(?:${AMOUNT}[进买拿]的?[，,](?:退|就|也|还)*|退(?:也|就|还)*)[按给算](?=${AMOUNT})`,
  ),
  KNOWN - 2,
  () => ({ kind: 'priceName', role: 'price' }),
)

/** "钱从下次货款里扣", and "剩下抵账": nothing is paid now, as with every return. */
const readSetOff = readPattern<ScreenWord>(
  new RegExp(
    `(?:钱|货款)?[就都]?不用?[收退要给拿](?:现金|钱|现款|现钱)${END}|(?:钱|货款)?[就都]?[从在][^，。,；;！!]{0,6}[款账货]里?[扣抵]掉?${END}|(?:钱|货款|款子?|剩下的?)?[就都]?(?:抵|冲|扣|算|记)(?:在|到|进)?(?:下次|以后|之前|上次)?的?(?:货款|欠款|账)(?:上|里)?了?${END}`,
  ),
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'enough' }),
)

/** "让厂家欠着", and "剩下的他们欠着" */
const readTheirDebt = readPattern<ScreenWord>(
  new RegExp(`(?:剩下的?)?[先让就]*(?:厂[家里商]|供应商|对方|[他她]们)[先还就]*欠着${END}`),
  KNOWN - 2,
  () => ({ kind: 'filler', says: 'enough' }),
)

/** "还是按原来进价退" */
const readAtCost = readPattern<ScreenWord>(
  new RegExp(
    `(?:还是|就)?[按照](?:原来|当时|上次)?的?(?:进货?价|拿货价|成本价?)(?:退|算|来|结)?${END}`,
  ),
  KNOWN - 2,
  () => ({ kind: 'filler', says: 'enough' }),
)

/** "每个退五十", and "一件只肯退七十" */
const readRefundOfEach = readPattern<ScreenWord>(
  new RegExp(`[每一]${UNIT}(?:只|就|给|能|肯|按)*退(?=${AMOUNT})`),
  KNOWN - 2,
  () => ({ kind: 'per' }),
)

/** "抵嘉禾服饰的欠款" */
const readDebtOf: readonly WordReader<ScreenWord>[] = [
  readPattern(
    new RegExp(`[抵冲]掉?(?=[^，。,；;！!]{2,8}的(?:货款|欠款|账款?)${END})`),
    KNOWN - 1,
    () => ({
      kind: 'filler',
      says: 'enough',
    }),
  ),
  readPattern(
    new RegExp(`(?<=[抵冲][^，。,；;！!]{2,9})的(?:货款|欠款|账款?)${END}`),
    KNOWN - 1,
    () => ({
      kind: 'filler',
    }),
  ),
]

/** "一共退一百五" */
const readTotal = readPattern<ScreenWord>(
  new RegExp(`(?:一共|总共|合计|全部)(?:就|只|给|能|算)*退(?=${NUMBER}(?:块钱?|元)?${END})`),
  KNOWN - 2,
  () => ({ kind: 'total' }),
)

/** "按三十退" */
const readBehindAmount = readPattern<ScreenWord>(
  new RegExp(
    `(?<=(?<!\\d{3})${NUMBER}(?:块钱?|元)?(?:[一每]${UNIT})?)退(?:给?[我咱]们?|回来)?吧?${END}`,
  ),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
