/** The words of a sentence that was said to a screen. */

import type { ScreenAgentOperable, ScreenAgentScreenId } from '@corvane/shared/ai'
import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import { readSpecs } from '../words/specs'
import { cutWords, readPattern, readTable, type Token } from '../words/tokens'
import type { ShopWords } from '../words/words'
import { readControls } from './controls'
import { FIGURES } from './figures'
import { readGoodsNames } from './names'
import { readPartners } from './partners'
import { isForm, SCREEN_WORDS, wordsOf } from './vocabulary'
import type { Word } from './word'

export function cutSentence(
  text: string,
  screenId: ScreenAgentScreenId,
  operables: readonly ScreenAgentOperable[],
  shop: ShopWords,
): readonly Token<Word>[] {
  const { partners } = SCREEN_WORDS[screenId]
  const words = cutWords<Word>(text.replaceAll(',', '，'), [
    readPattern(/\s+/, 0, () => ({ kind: 'particle' })),
    // The field 便宜 is one of the document, and goods are made cheaper, too.
    readTable(wordsOf(screenId)),
    ...readControls(operables),
    ...FIGURES,
    ...(partners ? readPartners([...shop[partners], WALK_IN_DISPLAY_NAME]) : []),
    ...readGoodsNames(shop, isForm(screenId)),
    ...readSpecs(shop),
  ])
  const said = words.filter(({ kind }) => kind !== 'particle')
  const spoken = isForm(screenId) ? joinProduct(said) : said
  return spoken.filter(({ kind }, index) => kind !== 'pause' || spoken[index - 1]?.kind !== 'pause')
}

/** "款号27010名字牛仔短裤" */
const NAMING = /(?<=\d)(?:名[字称][叫是]?|叫)/

/** "连衣裙，款号27001" is the one product of a form. */
function joinProduct(words: readonly Token<Word>[]): readonly Token<Word>[] {
  const parts = words.map((word) =>
    word.kind === 'text' && word.targetRef === 'form/productCode'
      ? ({ ...word, kind: 'goods', number: word.value.replace(NAMING, '') } as const)
      : word,
  )
  const [one, other, more] = parts.filter((word) => word.kind === 'goods')
  const [number, name] = [one?.number ?? other?.number, one?.name ?? other?.name]
  const isOne = other && !more && !(one?.number && other.number) && !(one?.name && other.name)
  if (!isOne) return parts
  return parts.flatMap((word) =>
    word === other ? [] : word === one ? { ...one, number, name } : word,
  )
}
