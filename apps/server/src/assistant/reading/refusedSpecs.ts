/** "是灰的，不是杏色" and "不是杏色，是灰的": what was taken for the one is the other. */

import { meaning } from './joinProducts'
import { isDeed } from './state'
import type { SpokenWord } from './vocabulary'

/** As if "杏色改成灰的" had been said, where nothing else was. */
export function replaceRefused(words: readonly SpokenWord[]): readonly SpokenWord[] {
  const silent = words.filter((word, index) => {
    // "她要的不是米色，是藏青", and "要卡其，不是米色"
    const isWhatIsWanted =
      isDeed(word, 'add') && (word.text === '要' || words[index + 1]?.text === '的')
    return word.kind === 'filler' || word.kind === 'pause' || isWhatIsWanted
  })
  const [first, second, third, more] = words.filter((word) => !silent.includes(word))
  if (!first || !second || !third) return words
  if (more) {
    // "不是S，是M，七十": what comes behind it is said of the other.
    const end = words.findIndex(({ kind, from }) => kind === 'pause' && from > third.from)
    const isBehind = end > 0 && end < words.indexOf(more)
    const isPriced = words.slice(end).every(({ kind }) => kind !== 'count' && kind !== 'deed')
    return isBehind && isPriced
      ? [...replaceRefused(words.slice(0, end)), ...words.slice(end)]
      : words
  }
  const isRefusalAhead = isRefusal(first)
  // "不是杏色灰的" may be one colour.
  if (isRefusalAhead && !silent.some(({ kind }) => kind === 'pause')) return words
  // "不是" stands ahead of what is refused.
  const [refusal, refused, meant] = isRefusalAhead ? [first, second, third] : [second, third, first]
  const isSpec = refused.kind === 'color' || refused.kind === 'size'
  if (!isRefusal(refusal) || !isSpec || meant.kind !== refused.kind) return words
  return [
    ...silent.map((word) => meaning(word, { kind: 'filler' })),
    refused,
    meaning(refusal, { kind: 'deed', deed: 'set' }),
    meant,
  ]
}

function isRefusal({ kind, text }: SpokenWord): boolean {
  return kind === 'correction' && text === '不是'
}
