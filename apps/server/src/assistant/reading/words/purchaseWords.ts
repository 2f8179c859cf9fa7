/** What people say of goods that come in from a supplier. */

import { END } from './amounts'
import { NUMBER, UNIT } from './spokenNumbers'
import { KNOWN, readPattern, readTable, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'

const readWords = readTable<ScreenWord>([
  // Who buys names by it what he will ask for the goods.
  [{ kind: 'priceName', role: 'retail' }, '卖价'],
  // "酒红发了六件": what a supplier sends comes in.
  [{ kind: 'deed', deed: 'fetch' }, '到 发了 寄了 寄来 寄来了'],
  // "裙子发成L码了"
  [{ kind: 'deed', deed: 'set' }, '发成 送成 寄成 做成'],
  [{ kind: 'dearer', sign: -1 }, '差 差了 缺 缺了'],
])
/** "雾蓝那六条有色差，不收" */
const readNotTaken = readPattern<ScreenWord>(
  new RegExp(`(?<=^|[，,]|${UNIT}|[色的码])[不没]收${END}`),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'remove' }),
)
/** "整单三百六，已经给他了": what a supplier gets is the money. */
const readHandedOver = readPattern<ScreenWord>(
  new RegExp(`(?:已经|刚刚?|当场)(?:都|全)?[付转打汇]?给[了过]?[他她]们?了?${END}`),
  KNOWN - 2,
  () => ({ kind: 'reckoned', control: 'payInFull' }),
)

/** "多寄了两件，退回去": whether they were counted, nobody knows; and of "钱退给我了", what for. */
const readTooMany = readPattern<ScreenWord>(
  new RegExp(
    `多[发送寄装来到]了?${NUMBER}${UNIT}(?=[，,][^，,]*[退带拿]回?)|[钱款]都?退[给回]?[我咱]们?了?`,
  ),
  KNOWN - 3,
  () => ({ kind: 'unclear' }),
)

export const PURCHASE_WORDS: readonly WordReader<ScreenWord>[] = [
  readWords,
  readNotTaken,
  readTooMany,
  readHandedOver,
]
