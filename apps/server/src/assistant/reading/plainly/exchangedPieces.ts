/** "墨绿这件穿不下，M吧" and "灰的是退的，粉的拿走": said on an exchange of pieces that stand there, in words that name them. */

import { isExchange, type Page, showList } from '../page'
import { amountOf } from '../plans/held'
import { findPiles, type Pile, pilesOf } from '../plans/piles'
import { NUMBER, PIECES, readNumber, UNIT } from '../words/spokenNumbers'
import { BEGIN, END, EXCHANGE } from './exchange'
import { waive } from './exchangePrices'
import { replaceEach } from './plainer'

const THAT = `(?:[这那]?一?[${PIECES}款])?`
const BACK = `退(?:货|回来?)?[这那][${PIECES}款]|(?:退货?|[退拿送还带收]回来?|扫进来)[来了]?的${THAT}|旧的?${THAT}`
const OUT = `换货?[这那][${PIECES}款]|(?:新|给?[她他]|客人|顾客)*(?:[拿换挑选买要]|带走)(?:[走中出]去?|去)?了?的${THAT}|新的${THAT}|新(?:那|这)[${PIECES}款]|给[她他]的${THAT}`
/**
 * The order matters: findPieces gives taken pieces before returned ones, on which findPiece,
 * keepPiece and swapLists rely, and LISTS[1] is used directly as the returned side.
 */
const LISTS = [
  { verb: '拿', list: 'salesExchangeOut', named: new RegExp(`^(?:${OUT})`) },
  { verb: '退', list: 'salesExchangeReturn', named: new RegExp(`^(?:${BACK})`) },
] as const

/**
 * The verb remembers which list the pile is from, and the answers are built with it, as in "退的" or
 * "拿的".
 */
interface Piece extends Pile {
  readonly verb: '退' | '拿'
}

/** "新的那件", "墨绿这件S" and "拿走的裙子" */
function findPieces(said: string, page: Page): readonly Piece[] {
  // Words such as "新的" or "退的" limit the search to their list; without them both are searched.
  const own = LISTS.filter(({ named }) => named.test(said))
  return (own.length > 0 ? own : LISTS).flatMap(({ verb, list, named }) => {
    const shown = showList(page, list)
    const piles = pilesOf(shown)
    const name = said.replace(named, '').replace(new RegExp(`[这那][${PIECES}款]?的?`), '')
    // Once those words are gone an empty name stands for all piles of the list. That is why
    // callers pass "-" and not an empty string when their pattern didn't match.
    return (name ? findPiles(name, piles, shown) : piles).map((pile) => ({ ...pile, verb }))
  })
}

/** Of one that came back, and one that is taken for it and called the same, it is the second that can still become another. */
function findPiece(said: string, page: Page): Piece | undefined {
  const pieces = findPieces(said, page)
  const [first, second, another] = pieces
  // Two pieces are still clear if one is taken and the other came back. As taken ones come first,
  // the taken one is then the answer.
  const isClear = !second || (!another && first?.verb !== second.verb)
  const isTaken = pilesOf(showList(page, 'salesExchangeOut')).length > 0
  // A returned piece is given only if it was named as returned or nothing has been taken yet.
  // Otherwise a plain name could change what is already settled.
  return isClear && (first?.verb === '拿' || LISTS[1].named.test(said) || !isTaken)
    ? first
    : undefined
}

const COLOR = `[^，,。\\d${PIECES}]{0,3}?[色红黑白蓝绿黄灰紫粉棕杏青米咖橙其糖]`
const SIZE = '(?:(?:\\dX|X*)[SML]|\\d\\d)码?|[大小][一两]个?[码号]|[加大中小]码'
/**
 * 其 counts as a colour ending for the sake of 卡其, so 其他, 其它 and 其余 have to be shut out beforehand.
 */
const SPEC = `(?!其[他它余])(?:${COLOR}的?(?:${SIZE})?|${SIZE})`
/** Why a piece isn't taken after all: it doesn't fit, doesn't please, or there is none. */
const UNFIT = `(?:[她他又也还都有点太偏穿着看得起来说试了觉]|客人|顾客|实在)*(?:不(?!退|换|留|[要用]?[补找])[^，,\\d]{0,4}|没(?!退|换)[^，,\\d]{0,4}|嫌[^，,\\d]{1,4}|[大小紧松长短艳暗厚薄老]了?|显[胖黑老矮]|卖[完光掉][^，,\\d]?|[缺断][货码]了?)`
const BECOMING = '(?:[新的那就还是她他给改换成要拿来挑选个件条]|客人|顾客)*'
/**
 * Both patterns give the piece in group 1 and what it becomes in group 2, so changePiece can read
 * whichever matched in the same way.
 */
const INSTEAD = [
  new RegExp(`${BEGIN}([^，,]{1,10}?)${UNFIT}[，,]${BECOMING}(${SPEC})${END}`, 'i'),
  // "鹅黄的换成L"
  new RegExp(
    `${BEGIN}([^，,]{1,10}?的?)(?:要|想|就|给)*[换改]成?(?:个|件|条)?(${SPEC})${END}`,
    'i',
  ),
]
const SLIP = '(?:我|刚才|吊牌|颜?色|尺?码)*[看扫拿说记打]走?[错眼反]了?'
/** "换出去的不是L，XL", "新的那件不要粉，墨绿" and "退的是墨绿，看错了" */
const REALLY = [
  new RegExp(
    `${BEGIN}(${OUT}|${BACK})(?:不是|不要)${SPEC}[，,]?(?:而是|应该|是|要|换)*(${SPEC})${END}`,
    'i',
  ),
  new RegExp(
    `${BEGIN}((?:${OUT}|${BACK})[^，,是\\d]{0,5}?)(?:其实|应该|也|才|${SLIP}[，,])*(?:是|要(?=.*[，,]不要))(${SPEC})的?(?:[，,](?:不[是要][^，,]+|${SLIP}))?$`,
    'i',
  ),
]
/**
 * The empty array lets callers take the groups apart without a check; they are then simply
 * undefined.
 */
const find = (patterns: readonly RegExp[], text: string) =>
  patterns.map((pattern) => pattern.exec(text)).find(Boolean) ?? []

function changePiece(text: string, page: Page): string | undefined {
  const [, really, real] = find(REALLY, text)
  // A correction of what was entered goes before a wish for something else, and the difference
  // decides the wording below.
  const [, name = '', spec = ''] = really ? [text, really, real] : find(INSTEAD, text)
  const piece = name ? findPiece(name, page) : undefined
  // "退的也是L", where one in L is taken
  const isAlso = piece?.verb === '退' && /也是/.test(text)
  // If the new colour or size already fits something taken, the sentence may just describe that
  // piece, so nothing is changed. "退的也是L" is the exception, as it speaks of the returned one.
  const isTaken = !isAlso && findPieces(spec, page).some(({ verb }) => verb === '拿')
  if (!piece || isTaken) return undefined
  // For a returned piece a wish means that another is taken in its place, told with 换. A
  // correction, or a change to a taken piece, alters the entry itself, told with 改成.
  return piece.verb === '退' && !really && !/^退.*改/.test(text)
    ? `${piece.called}换${spec}`
    : `${piece.verb}的${piece.called}改成${spec}`
}

/** "卡其的换L，黑的换XL" */
function changeEach(text: string, page: Page): string | undefined {
  const changed = text.split(/[，,]/).map((clause) => changePiece(clause, page))
  // Each clause is read by itself against the same page. If one can't be understood the whole is
  // dropped, so that no half of it gets lost unnoticed.
  return changed.every(Boolean) ? changed.join('，') : undefined
}

const ALL = new RegExp(
  `${BEGIN}(?:[这那]?(${NUMBER})${UNIT})?(?:全部?|都|一起|统统)*[换改]成?(${SPEC})${END}(?:[，,](?:颜?色|尺?码数?)(?:[都也]|各自)*(?:不[变动]|对应|照旧)|[，,]各是各的[码色])?$`,
  'i',
)
/** "都换30", of several that came back */
function swapAll(text: string, page: Page): string | undefined {
  // In the pattern the words for all are optional, so without this test a plain "换L" would count
  // as meant for everything.
  const [, count, spec] = /[全都]|一起/.test(text) ? (ALL.exec(text) ?? []) : []
  const pieces = findPieces('', page)
  const all = pieces.reduce((sum, { quantity }) => sum + quantity, 0)
  // "两件都改成M", of one that came back and one that is taken
  if (spec && pieces.length > 1 && readNumber(count) === all && /改/.test(text)) {
    // 改 corrects the entries on both lists, so this needs a count that was said and equals all
    // pieces of both.
    return pieces.map(({ verb, called }) => `${verb}的${called}改成${spec}`).join('，')
  }
  // A swap of everything presumes that nothing has been taken yet. A count may be left out, but
  // one that is said must match.
  const isAll = pieces.every(({ verb }) => verb === '退') && (readNumber(count) ?? all) === all
  return spec && isAll && pieces.length > 1
    ? pieces.map(({ called }) => `${called}换${spec}`).join('，')
    : undefined
}

const GONE = new RegExp(
  `${BEGIN}([^，,]{1,10}?)(?:${UNFIT}[，,])?(?:就|先|也)*(?:[拿去删撤]掉|删除?|取消|放回(?:去|货架|架上)?)${END}`,
)
const GONE_FIRST = new RegExp(`${BEGIN}(?:把)?(?:[拿去删撤]掉|删除|取消)([^，,]{1,10}?)$`)
const ONLY_BACK =
  /^(?:都|[她他]|客人|那|算了|[，,])*不换了?[，,]?(?:只|直接|全|都|就)*退(?:钱|款|货)?了?吧?$/
const KEPT = new RegExp(
  `${BEGIN}([^，,]{1,10}?)(?:没问题|没事|挺好|还行|能穿)?(?:(?:[她他就又说还都先]|客人|自己|[，,])*(?:留着|留下|不退|不换|别退))+${END}`,
)
/** "黑色那条她留着，不换了": neither does it come back, nor is another taken for it. */
function keepPiece(text: string, page: Page): string | undefined {
  // One pile of each list is expected here, the taken one first.
  const pieces = findPieces(KEPT.exec(text)?.[1] ?? '-', page)
  const [out, back, another] = pieces
  const isSwapped = out?.verb === '拿' && back?.verb === '退' && out.number === back.number
  // With a single match the first variable can hold a returned piece. She keeps it and nothing was
  // taken for it, so it just isn't returned.
  if (out?.verb === '退' && !back && /不退|别退|留/.test(text)) return `退的${out.called}不退了`
  // Both entries go only if they are the same article in the same quantity, for otherwise the one
  // wasn't taken for the other.
  return isSwapped && !another && out.quantity === back.quantity
    ? `退的${back.called}删掉，拿的${out.called}删掉`
    : undefined
}

const REFUNDED = new RegExp(`${BEGIN}([^，,]{1,8}?)(?:就|直接|只|要|也)*退[钱款]${END}`)
/** "包直接退钱", of a bag for which nothing is taken */
function refundPiece(text: string, page: Page): string | undefined {
  const [piece, another] = findPieces(REFUNDED.exec(text)?.[1] ?? '-', page)
  // The piece is already entered as returned and nothing taken goes by that name, so the refund
  // changes nothing on the page.
  return piece?.verb === '退' && !another ? '就这些' : undefined
}

/** "焦糖的拿掉", and "不换了，退钱" */
function removePiece(text: string, page: Page): string | undefined {
  const taken = findPieces('', page).filter(({ verb }) => verb === '拿')
  // "不换了，退钱" ends the exchange: all that was to be taken is deleted, while the returned pieces
  // stay.
  if (ONLY_BACK.test(text) && taken.length > 0) {
    return taken.map(({ called }) => `拿的${called}删掉`).join('，')
  }
  const name = (GONE.exec(text) ?? GONE_FIRST.exec(text))?.[1] ?? '-'
  const [shelved] = /放回/.test(text) ? findPieces(name, page) : []
  // What came back and is put on the shelf is still brought back.
  if (shelved?.verb === '退') return '就这些'
  // For a name that fits both lists findPiece picks the taken one, so "焦糖的拿掉" leaves the returned
  // one alone.
  const piece = findPiece(name, page)
  return piece && `${piece.verb}的${piece.called}删掉`
}

const COUNTED = new RegExp(
  `${BEGIN}(${OUT}|${BACK}|换出去?|换走|拿走)(?:[也都还]是?|只|就|改成?|有)*(${NUMBER}${UNIT})(?:[，,][全都]*是(${SPEC}))?${END}`,
)
/** "换出去两条，都是雾蓝28", and "退的也是两条" */
function countPiece(text: string, page: Page): string | undefined {
  const [, name = '-', count, spec] = COUNTED.exec(text) ?? []
  // "换出去" and the like have no 的 and would not be recognised as naming a list, so they are looked
  // up as "拿的".
  const [piece, another] = findPieces(/的/.test(name) ? name : '拿的', page)
  // A colour or size said along with the count must belong to that same piece, or the count might
  // be meant for another.
  const isSame = !spec || findPieces(spec, page).some(({ called }) => called === piece?.called)
  return piece && !another && count && isSame
    ? `${piece.verb}的${piece.called}一共${count}`
    : undefined
}

const MORE = new RegExp(
  `${BEGIN}([^，,\\d]{1,6}?的?|\\d{4,}的?)(?:[再又还也多]*[来加拿要买带添]|[再还])[要来]?(${NUMBER})?${UNIT}[，,]?要?(${COLOR})?的?(${SIZE})?的?(?=$|[，,])`,
  'i',
)
/** "棉麻的加一条米色L", and "雾蓝也来一条27" */
function addPiece(text: string, page: Page): string | undefined {
  const [said, name = '-', count = '一', otherColor, otherSize] = MORE.exec(text) ?? []
  const isColor = new RegExp(`^${COLOR}的?$`).test(name)
  // A colour may be new to the page and would then find nothing, so with a colour alone all pieces
  // are searched for the article number.
  const pieces = findPieces(isColor ? '' : name, page)
  const [number, another] = new Set(pieces.map((piece) => piece.number))
  // The colour said last wins, then one used as the name, and last the colour that all found
  // pieces share. Size is settled likewise; if the pieces differ, nothing is guessed.
  const color =
    otherColor ?? (isColor ? name.replace('的', '') : onlyOf(pieces.map((piece) => piece.color)))
  const size = otherSize ?? onlyOf(pieces.map((piece) => piece.size))
  const isListed = LISTS.some(({ named }) => named.test(name))
  // A new colour, a new size or the name of a list has to be said. Otherwise the sentence asks for
  // more without telling which.
  const isNamed = (otherColor || otherSize || isListed) && color && size
  return said && isNamed && number && !another
    ? text.replace(
        said,
        `再${LISTS[1].named.test(name) ? '退' : '拿'}${count}件${number}${color}${size}`,
      )
    : undefined
}

/**
 * Gives undefined for an empty list as well as for differing values, so callers can chain it with
 * other sources.
 */
function onlyOf(values: readonly string[]): string | undefined {
  const [only, another] = new Set(values)
  return another === undefined ? only : undefined
}

const OTHER = new RegExp(
  `${BEGIN}(?:另外?|还有|剩下?)的?(?:那|一)?${UNIT}也?[换拿要]成?(${COLOR})?的?(${SIZE})?${END}`,
  'i',
)
/** "另一件换墨绿XL", of two of which one was swapped, and "这件换墨绿XL", of one that was just brought back */
function swapOther(text: string, page: Page, before: string): string | undefined {
  // After something was just returned, "这件" points at the piece not yet swapped, so it is put as
  // "另件", which the pattern accepts.
  const said = /退|回来/.test(before) ? text.replace(/^[这那](?=[件条个])/, '另') : text
  const [, color, size] = OTHER.exec(said) ?? []
  const pieces = findPieces('', page)
  const [back, another] = pieces.filter(({ verb }) => verb === '退')
  const taken = pieces.reduce((sum, { verb, quantity }) => sum + (verb === '拿' ? quantity : 0), 0)
  // With two returned and one taken, 2 - 1 leaves exactly one to be swapped. Any other remainder
  // would make "另一件" unclear.
  const isLast = back && !another && taken > 0 && back.quantity - taken === 1
  // Whichever of colour and size wasn't said is copied from the returned piece.
  return isLast && (color || size)
    ? `再拿一件${back.number}${color ?? back.color}${size ?? back.size}`
    : undefined
}

const SOME = new RegExp(
  `${BEGIN}([^，,]{1,8}?)(?:留|要|拿)?(${NUMBER})${UNIT}(?:就|也)?(?:[好行够]|可以)了?[，,]另外?的?(${NUMBER})${UNIT}[换改要拿]成?(${SPEC})${END}`,
  'i',
)
/** "藏青一件就好，另一件要灰色", of two that are taken */
function swapSome(text: string, page: Page): string | undefined {
  const [, name = '-', kept, moved, spec] = SOME.exec(text) ?? []
  const piece = findPiece(name, page)
  const pieces = (readNumber(kept) ?? 0) + (readNumber(moved) ?? 0)
  // One kept and one changed must make up the whole pile of two. Only the changed part is
  // reworded, and the rest stays as entered.
  return piece?.verb === '拿' && piece.quantity === pieces
    ? `拿的${piece.called}${moved}件改成${spec}`
    : undefined
}

/**
 * The new goods must contain a number of four digits or more; a mere colour or size is left to
 * changePiece.
 */
const OTHER_GOODS = new RegExp(
  `${BEGIN}([^，,]{1,10}?)(?:不是(?=\\d{4})[^，,]*[，,]应?该?是|(?:${UNFIT}|[去拿删]掉)[，,](?:改|就|给[她他])*[换拿]成?|[换改]成?)((?:[^，,\\d]{1,8}[，,]?)?\\d{4,}.*)$`,
)
/** "毛衣换成T恤，26011黑色L", of one that is taken */
function replacePiece(text: string, page: Page): string | undefined {
  const [, name = '-', goods] = OTHER_GOODS.exec(text) ?? []
  const piece = findPiece(name, page)
  // The answer adds exactly one piece, so a larger pile can't be replaced this way without losing
  // some.
  return piece?.verb === '拿' && piece.quantity === 1
    ? `拿的${piece.called}删掉，再拿一件${goods}`
    : undefined
}

const MIXED_UP =
  /^(?:我|刚才|两[件条个]|退的[和跟]拿的|哎|不好意思|[，,])*(?:[搞弄扫放记录看说打拿写]?(?:颠倒|[反倒混])了?[，,]?)+/
/**
 * The group inside is filled only by words for returning. As WAY stands twice in TOLD, groups 2
 * and 4 show which of the two pieces came back.
 */
const WAY = '(?:是|才是|[她他]|客人|要)*(?:(退|还|[拿送带]回)|拿|换|带走|新|要)[^，,退换拿]{0,4}'
const TOLD = new RegExp(
  `^([^，,是退换拿还她他]{1,6}?)的?${WAY}[，,]([^，,是退换拿还她他]{1,6}?)的?${WAY}$`,
)

/** "弄反了，灰的是退的，粉的拿走", of one that came back and one that is taken */
function swapLists(text: string, page: Page, before: string): string | undefined {
  const rest = text.replace(MIXED_UP, '')
  const [out, back, another] = findPieces('', page)
  // A mix-up can only be undone if there is exactly one pile on each list.
  if (!back || !out || another || back.verb === out.verb) return undefined
  const [, first = '', isFirst, second = '', isSecond] = TOLD.exec(rest) ?? []
  // One of the two must be called returned and the other not; two of the same kind say nothing
  // about a swap.
  const isTold = first !== '' && Boolean(isFirst) !== Boolean(isSecond)
  // Without words for a mix-up the sentence has to name both sides. With them it may end there,
  // but whatever follows must be understood too.
  if (rest === text ? !isTold : rest !== '' && !isTold) return undefined
  // A bare "弄反了" after something else was said may refer to that, so it counts only as the first
  // thing said.
  if (!isTold && before !== '') return undefined
  // The returned piece is put first whichever was said first, so that the comparison has a fixed
  // order. A name that fits several pieces makes the string longer and matches neither case.
  const called = (isFirst ? [first, second] : [second, first])
    .map((said) => findPieces(said, page).map((piece) => piece.called))
    .join()
  // What was said is what the page already has, so nothing needs to change.
  if (isTold && called === `${back.called},${out.called}`) return '就这些'
  if (isTold && called !== `${out.called},${back.called}`) return undefined
  // The same article in the same quantity needs only its colour and size exchanged; the entries
  // themselves can stay.
  if (back.number === out.number && back.quantity === out.quantity) {
    return `退的${back.called}改成${out.color}${out.size}，拿的${out.called}改成${back.color}${back.size}`
  }
  // "搞反了", of a shirt and a blouse: it may be the prices, too.
  if (!isTold) return undefined
  // The amount of the line is divided by its quantity, so two pieces for 160 are told as 80 each.
  const tell = ({ called, quantity, line }: Pile) =>
    `${quantity}件${called}，每件${amountOf([line]) / (line.quantity ?? 1)}块`
  // Different goods are deleted and entered again on the other list, each with its own count and
  // price, so that neither takes over those of the other.
  return `退的${back.called}删掉，拿的${out.called}删掉，再退${tell(out)}，再拿${tell(back)}`
}

/**
 * The first result in this order is used, though all are called. They must therefore only read the
 * page and leave it unchanged.
 */
const NAMED = [
  swapSome,
  waive,
  swapOther,
  changePiece,
  changeEach,
  swapAll,
  removePiece,
  keepPiece,
  refundPiece,
  countPiece,
  addPiece,
  replacePiece,
]
export function nameExchanged(said: string, page: Page, before = ''): string {
  if (!isExchange(page)) return said
  // The patterns here see the text after these replacements, and that text is also the answer if
  // none of them fits.
  const text = replaceEach(said, EXCHANGE)
  const meant = NAMED.map((name) => name(text, page, before)).find(Boolean)
  // A mix-up of the lists goes before any result from NAMED, because a sentence like "灰的是退的" could
  // also be read as being about one piece.
  return swapLists(text, page, before) ?? meant ?? text
}
