/** "灰色照米色的数配", "M跟L一样" and "杏色的码和件数跟米色一样": as much as there is of another colour or size. */

import { withoutKind } from './corrections'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'
import type { ShopWords } from './words'

/**
 * Recognises a comparison such as M跟L一样 and gives a filler that says "alike", naming the colour or
 * size meant where the shop has it. An unknown name gives no word.
 */
const NAME = '([^，。,；;的跟和照\\s]{1,5}?)'
const LIKE = new RegExp(
  `(?:照着?|按照?|同)${NAME}的?(?:数量?|件数|尺码|码数?|[这那]样)?(?:来|配|拿|进|调|退|抄|算)?(?:一?[遍份套])?(?=$|[，。,；;])|(?:(?:尺?码|码数|颜色)[和跟、])?(?:(?:数量|[件条个]数)(?:[和跟、](?:尺?码|码数))?)?[跟和同与]${NAME}的?(?:完全)?(?:一样|同样|一致|相同)(?:多|的?数量?)?(?=$|[，。,；;])|[这那]么(?:配|来|拿|进|调|退|装)(?=$|[，。,；;])`,
)

export function readLikeOthers({ colors, sizes }: ShopWords): WordReader<ScreenWord> {
  const names = new Set([...colors, ...sizes].map(withoutKind))
  return readPattern(LIKE, KNOWN - 1, ([, first, second]) => {
    // LIKE captures the name in one of two groups, by wording. 这么配 fills neither, so the name is
    // empty and the filler carries no `like`.
    const name = first ?? second ?? ''
    // "粉色也这么配", and "跟它一样"
    if (/^(?:|[它他她]们?|这[件条个双]|上面|前面|刚才)$/.test(name))
      return { kind: 'filler', says: 'alike' }
    return names.has(withoutKind(name)) ? { kind: 'filler', says: 'alike', like: name } : undefined
  })
}
