/** "是灰的，不是杏色" and "黑色是L不是M": what was taken for the one is the other. */

import type { Page } from '../page'
import { isDeed } from '../parts/state'
import { heldCells, specsOf } from '../plans/held'
import { linesOf } from '../plans/lines'
import type { SpokenWord } from '../words/vocabulary'
import { meaning } from './joinProducts'

/** Whose colour or size it is: "衬衫是粉的不是蓝的", and "说错了，码数30，不是29". */
const SUBJECTS: readonly SpokenWord['kind'][] = ['product', 'color', 'size', 'axis', 'correction']

/** As if "杏色改成灰的" had been said. */
export function replaceRefused(words: readonly SpokenWord[], page: Page): readonly SpokenWord[] {
  // These may stand anywhere without parting a refusal from what it refuses. The neighbours below
  // are looked for among the remaining words.
  const silent = words.filter((word, index) => {
    // "她要的不是米色，是藏青", and "要卡其，不是米色"
    const isWhatIsWanted =
      isDeed(word, 'add') && (word.text === '要' || words[index + 1]?.text === '的')
    return word.kind === 'filler' || word.kind === 'pause' || isWhatIsWanted
  })
  const said = words.filter((word) => !silent.includes(word))
  const at = said.findIndex((word, index) => isRefusal(word, said[index + 1]))
  const [refusal, refused, behind] = at < 0 ? [] : said.slice(at)
  const ahead = said[at - 1]
  if (!refusal || !refused || !isSpec(refused)) return words
  // Two orders are understood: "是L不是M", with the right one ahead, and "不是M，是L", with it behind.
  // Both have to be of one kind, so a colour never replaces a size.
  const isAhead = ahead?.kind === refused.kind
  const meant = isAhead ? ahead : behind
  // Of "S不是M，L" nobody knows what L is.
  if (meant?.kind !== refused.kind || (isAhead && behind?.kind === refused.kind)) return words
  // "不是杏色灰的" may be one colour.
  const isParted = silent.some(({ kind, from }) => kind === 'pause' && from > refusal.from)
  if (!isAhead && !isParted) return words
  // "要粉的不要蓝的", where pink ones stand as well: those stay.
  const isWish = isDeed(refusal, 'remove')
  // 不要 is a wish and not always a correction: it counts as one only if the refused spec stands on
  // the page and the wanted one doesn't.
  if (isWish && !(isAhead && isHeld(refused, page) && !isHeld(meant, page))) return words
  const subject = said.slice(0, isAhead ? at - 1 : at)
  // Ahead of the pair there may be only what says whose spec it is. Another size ahead of two
  // sizes would leave open which of them changes.
  const isOfOther = subject.every(({ kind }) => SUBJECTS.includes(kind) && kind !== refused.kind)
  // "不是S，是M，七十": what comes behind it is said of the other.
  const rest = said.slice(isAhead ? at + 2 : at + 3)
  const last = isAhead ? refused : meant
  const end = words.findIndex(({ kind, from }) => kind === 'pause' && from > last.from)
  const [next] = rest
  // What follows has to be parted from the pair by a pause, unless it is one spec that completes
  // the new one.
  const behindLast = next ? words.indexOf(next) : words.length
  const isBehind = !next || (end > 0 && end < behindLast)
  // "不是酒红，是鹅黄L"
  const isWhole = !isAhead && rest.length === 1 && next !== undefined && isSpec(next)
  // A count or a deed behind the pair may ask for something of its own, so nothing is rewritten
  // then.
  const isPriced = rest.every(({ kind }) => kind !== 'count' && kind !== 'deed')
  if (!isOfOther || !(isBehind || isWhole) || !isPriced) return words
  const others = isWhole && !isBehind ? words.slice(behindLast) : next ? words.slice(end) : []
  const named = subject.filter(({ kind }) => kind !== 'axis' && kind !== 'correction')
  // Words that are handed on in others are kept out here, or they would come twice.
  const quiet = [...silent, ...subject].filter((word) => {
    return !others.includes(word) && !named.includes(word)
  })
  // "黑色是L不是M" comes out as 黑色, M, the deed, L: the old value has to stand ahead of the deed and
  // the new one behind it. The list is therefore no longer in the order of speaking.
  return [
    ...quiet.map((word) => meaning(word, { kind: 'filler' })),
    ...named,
    refused,
    meaning(refusal, { kind: 'deed', deed: 'set' }),
    meant,
    ...others,
  ]
}

function isRefusal(word: SpokenWord, next: SpokenWord | undefined): boolean {
  // 不要 refuses only with a colour or size right behind it; elsewhere it remains an ordinary deed.
  const isWish =
    isDeed(word, 'remove') && word.text === '不要' && next !== undefined && isSpec(next)
  return isWish || (word.kind === 'correction' && /^不是$|成$|是$/.test(word.text))
}

function isSpec({ kind }: SpokenWord): boolean {
  return kind === 'color' || kind === 'size'
}

function isHeld(word: SpokenWord, page: Page): boolean {
  const values =
    word.kind === 'color'
      ? [specsOf({ axis1Value: word.value })]
      : word.kind === 'size'
        ? word.values.map((axis2Value) => specsOf({ axis2Value }))
        : []
  return linesOf(page).some((line) => heldCells(line, values).length > 0)
}
