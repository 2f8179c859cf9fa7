/** "不是微信，是现金", and "不是张芳": who buys and how he pays isn't what stands behind 不是. */

import { isSaid } from '../parts/state'
import type { SpokenWord } from '../words/vocabulary'
import { meaning } from './joinProducts'

/** Only the other one was said, if there is one; else nobody knows who or what holds. */
export function dropRefused(words: readonly SpokenWord[]): readonly SpokenWord[] {
  const said = words.filter(isSaid)
  const refused = said.find((word, at) => said[at - 1]?.text === '不是' && isSetting(word))
  if (!refused) return words
  const isOther = said.some((word) => word !== refused && isSetting(word))
  const refusal = isOther ? said[said.indexOf(refused) - 1] : undefined
  return words.map((word) => {
    if (word === refusal) return meaning(word, { kind: 'filler' })
    return word === refused ? meaning(word, { kind: isOther ? 'filler' : 'unclear' }) : word
  })
}

function isSetting({ kind }: SpokenWord): boolean {
  return kind === 'partner' || kind === 'method' || kind === 'button'
}
