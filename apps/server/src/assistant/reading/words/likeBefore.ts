/** What is said of goods by those that stand there: as many, and in the size that somebody wears. */

import type { Page } from '../page'
import { NUMBER, readNumber, UNIT } from './spokenNumbers'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'

const AS_MANY =
  /(?<=也[^，,]{0,3})[这那]么多|(?:[跟和照按]?[它她他这那]个?)?[一同]样多|同样的?(?:数量|件数|数(?!量))|[照按][这那]个数量?(?:补齐|来|配|进|拿)?|[跟和][^，,跟和]{1,5}[一同]样多|(?<=.[，,])(?:数量|[件条个]数)[也都]?(?:一样|相同)的?/
const ALL_ARE = new RegExp(`(?<=^|[，,])这?(${NUMBER})${UNIT}(?=[都全]*是[^，,\\d]{1,3}的?$)`)
const TWICE = new RegExp(
  `(?:翻(?:[一了个倍番]*[倍番])|加一?倍|[给发要]?双[份倍])了?([，,](?=[^，,]{0,3}${NUMBER}${UNIT}))?`,
)
const WEARS = /(?<=^(?:[她他]|客人|顾客)?)穿(?=(?:[\dX]*[SML]|\d\d)码?的?$)/i
/** Ahead of other goods, which ask for their size themselves. */
const WEARS_FIRST = /(?<=^(?:[她他]|客人|顾客)?)穿(?:[\dX]*[SML]|\d\d)码?的?[，,](?=.)/i

export function readLikeBefore({ context }: Page): readonly WordReader<ScreenWord>[] {
  const { productLines = [] } = context
  const counted = productLines.flatMap(({ cells, quantity }) => cells ?? [{ quantity }])
  const [quantity, another] = new Set(counted.flatMap((each) => each.quantity || []))
  return [
    readPattern(WEARS_FIRST, KNOWN - 1, () => ({ kind: 'filler' })),
    // "灰色也要这么多": where there are as many of each, nobody wonders how many that is.
    readPattern(AS_MANY, KNOWN - 1, () => {
      if (!quantity || another) return undefined
      const isOfSizes = counted.length > 1 && productLines.length === 1
      return isOfSizes ? { kind: 'filler', says: 'alike' } : { kind: 'count', quantity, unit: '件' }
    }),
    // "五件都是白的", where there are five
    readPattern(ALL_ARE, KNOWN - 1, ([, said]) => {
      const pieces = counted.reduce((sum, each) => sum + (each.quantity ?? 0), 0)
      const isAll = productLines.length === 1 && readNumber(said) === pieces
      return isAll ? { kind: 'filler' } : undefined
    }),
    // "数量都翻一番"; in "M码翻倍，八件" the count says itself.
    readPattern(TWICE, KNOWN - 2, ([, pause]) => {
      if (pause) return { kind: 'filler' }
      return quantity && !another
        ? { kind: 'count', quantity: 2 * quantity, unit: '件', isOfEach: true }
        : undefined
    }),
    // "客人穿2XL", and not the one that stands there
    readPattern(WEARS, KNOWN - 1, () =>
      productLines.length > 0 ? { kind: 'deed', deed: 'set' } : undefined,
    ),
  ]
}
