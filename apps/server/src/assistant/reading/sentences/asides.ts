/**
 * Who buys and why, people tell beside what they want: "隔壁中学表演用的". A word that nobody knows is left aside where it
 * can't change what the others mean, and the answer names it.
 */

import type { Screen } from './plan/screen'
import type { Heard } from './wishes'

/** Counts, names goods, asks, sets a condition, undoes something, or says which way it goes. */
const TELLING =
  /[\da-z零二两三四五六七八九十百千半倍成多少各除色码号款裙裤衫衣套鞋靴袜帽包巾服袄恤饰件条双盒元块毛折吗呢怎什谁哪如果算退换改错反删清消撤送赠欠赊从由向给]/i
/** At the end it may take back what was said: "两件，不给". */
const DENYING = /[不没别未无]/
/** A clause of no other words wants nothing, and one that also names goods says of which they are. */
const IDLE = 'unknown particle partner this is and all enough cue rest story'.split(' ')
const NAMING = [...IDLE, 'goods', 'color', 'size']

export function findAsides({ screenId, isPriced, words }: Screen): readonly Heard[] {
  // Where people only count, each number may be a story: "数了两遍", "系统里是五件", "有一件有点脏".
  if (!isPriced || screenId === 'purchaseOcr') return []
  const clauses = splitAtPauses(words)
  const asides = clauses.flatMap((clause, index) => {
    const unknown = clause.filter(({ kind }) => kind === 'unknown')
    const kinds = clause.flatMap((word) =>
      word.text === '了' ? [] : isOfStory(word) ? 'story' : word.kind,
    )
    const told = kinds.join(' ')
    const isReason = index < clauses.length - 1 && kinds.every((kind) => NAMING.includes(kind))
    const isLight = ({ text }: Heard) => !TELLING.test(text) && (isReason || !DENYING.test(text))
    // Beside money it may say for what that is, and when: "运费十五块", "明天微信给".
    if (!unknown[0] || !unknown.every(isLight) || /number|yuan|percent|value|control/.test(told))
      return []
    // "藏青的她又留下了": nobody knows what becomes of them.
    if (/goods|color|size/.test(told) && !isReason && !/deed|count|story|swap/.test(told)) return []
    // "小票不要了" takes no goods away.
    const isRemoved = clause.some((word) => word.kind === 'deed' && word.deed === 'remove')
    if (isRemoved && !/goods|color|size|place|this|count/.test(told)) return []
    const isIdle = kinds.every((kind) => IDLE.includes(kind))
    if (isIdle) return clause.filter(({ kind }) => kind !== 'partner')
    // "胸针一个", "一个胸针", "印花T恤", "丢了一件", "单子上写的是五件", "打少了一件"
    const isNear = /count unknown|unknown (?:(?:particle|is|deed) )*(?:goods|color|size|count)/
    return isNear.test(told) ? [] : unknown
  })
  const isAll = words.every((word) => /pause|particle/.test(word.kind) || asides.includes(word))
  return isAll ? [] : asides
}

/** "冒着雨来的" */
const isOfStory = (word: Heard) => word.kind === 'deed' && /^(?:add|set|also)$/.test(word.deed)

/** Clause by clause, without the pauses. */
export function splitAtPauses<Word extends Heard>(words: readonly Word[]): (readonly Word[])[] {
  const end = words.findIndex(({ kind }) => kind === 'pause')
  return end < 0 ? [words] : [words.slice(0, end), ...splitAtPauses(words.slice(end + 1))]
}

export function lastClause(words: readonly Heard[]): readonly Heard[] {
  return splitAtPauses(words).at(-1) ?? []
}
