/** The words of a sentence that was said to a screen. */

import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import { readSpecs } from '../words/specs'
import { cutWords, readPattern, readTable, type Token } from '../words/tokens'
import { readControls } from './controls'
import { FIGURES } from './figures'
import { readGoodsNames } from './names'
import { readPartners } from './partners'
import type { Screen } from './plan/screen'
import { isForm, SCREEN_WORDS, wordsOf } from './vocabulary'
import type { Word } from './word'

export function cutSentence({ text, screenId, page, shop }: Screen): readonly Token<Word>[] {
  const { partners } = SCREEN_WORDS[screenId]
  const words = cutWords<Word>(text.replaceAll(',', '，'), [
    readPattern(/\s+/, 0, () => ({ kind: 'particle' })),
    // The field 便宜 is one of the document, and goods are made cheaper, too.
    readTable(wordsOf(screenId)),
    ...readControls(page.operables),
    ...FIGURES,
    ...(partners ? readPartners([...shop[partners], WALK_IN_DISPLAY_NAME]) : []),
    ...readGoodsNames(shop, isForm(screenId)),
    ...readSpecs(shop),
  ])
  const said = words.filter(({ kind }) => kind !== 'particle')
  const spoken = isForm(screenId) ? joinProduct(said) : said
  return spoken.filter(({ kind }, index) => kind !== 'pause' || spoken[index - 1]?.kind !== 'pause')
}

/** "连衣裙，款号27001" is the one product of a form. */
function joinProduct(words: readonly Token<Word>[]): readonly Token<Word>[] {
  const [one, other, more] = words.filter((word) => word.kind === 'goods')
  const [number, name] = [one?.number ?? other?.number, one?.name ?? other?.name]
  const isOne = other && !more && !(one?.number && other.number) && !(one?.name && other.name)
  if (!isOne) return words
  return words.flatMap((word) =>
    word === other ? [] : word === one ? { ...one, number, name } : word,
  )
}
