/**
 * Who buys and why, people tell beside what they want: "隔壁中学表演用的". A word that nobody knows is left aside where it
 * can't change what the others mean, and the answer names it.
 */

import type { Screen } from './plan/screen'
import type { Heard } from './wishes'

/** Counts, names goods, asks, sets a condition, undoes something, says which way it goes, or when. */
const TELLING =
  /[\da-z零一二两三四五六七八九十百千半倍多少几各每都只除色码号款裙裤衫衣套鞋靴袜帽包巾服袄恤饰件条双盒元块毛折吗呢怎什谁哪如果等算退换改错删清消撤送赠欠赊回从由向被给]|下[次回周个]|明天|以后/i
/** At the end it may take back what was said: "两件，不给". */
const DENYING = /[不没别未无]/
const NAMING = ['goods', 'color', 'size', 'count', 'number', 'yuan']
/** Beside money it may say for what that is: "运费十五块". */
const MONEY = ['number', 'yuan', 'percent', 'value']
/** A clause of no other words wants nothing, and one that also names goods says of which they are. */
const IDLE = ['unknown', 'particle', 'partner', 'this', 'is', 'all', 'enough', 'cue', 'rest']
const SPECS = ['goods', 'color', 'size']

export function findAsides({ words }: Screen): readonly Heard[] {
  const clauses = splitAtPauses(words)
  const asides = clauses.flatMap((clause, index) => {
    const unknown = clause.filter(({ kind }) => kind === 'unknown')
    // How a supplier pays back no screen records: "钱他们微信退过来了".
    const isRefund = unknown.some(({ text }) => /微信|支付宝|现金|转/.test(text))
    if (isRefund && !clause.some(({ kind }) => /goods|color|size|count/.test(kind))) return clause
    const isIdle = clause.every(({ kind }) => IDLE.includes(kind))
    const isReason =
      index < clauses.length - 1 && clause.every(({ kind }) => [...IDLE, ...SPECS].includes(kind))
    const isLight = ({ text }: Heard) => !TELLING.test(text) && (isReason || !DENYING.test(text))
    if (!unknown[0] || !unknown.every(isLight) || clause.some(({ kind }) => MONEY.includes(kind)))
      return []
    if (isIdle) return clause.filter(({ kind }) => kind !== 'partner')
    // "胸针一个", "一个胸针", "印花T恤", "丢了一件"
    const told = clause.filter(({ text }) => text !== '了')
    const isNaming = (_: Heard, at: number) =>
      told[at]?.kind === 'unknown' &&
      (told[at - 1]?.kind === 'count' || NAMING.includes(told[at + 1]?.kind ?? ''))
    return told.some(isNaming) ? [] : unknown
  })
  const isAll = words.every((word) => /pause|particle/.test(word.kind) || asides.includes(word))
  return isAll ? [] : asides
}

/** Clause by clause, without the pauses. */
export function splitAtPauses<Word extends Heard>(
  words: readonly Word[],
): readonly (readonly Word[])[] {
  const end = words.findIndex(({ kind }) => kind === 'pause')
  return end < 0 ? [words] : [words.slice(0, end), ...splitAtPauses(words.slice(end + 1))]
}
