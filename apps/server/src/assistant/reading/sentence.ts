/** The words of a sentence that was said to a screen, or at home to sell something. */

import { normalizeSpokenDigitSequences } from '@corvane/shared/recognition'
import { FIGURES } from './figures'
import { readNames } from './names'
import { settleNeighbours } from './neighbours'
import { isForm, isTransfer, type Page } from './page'
import { readPageWords, settleOnPage } from './pageWords'
import { readShortNames } from './shortNames'
import { readSpecs } from './specs'
import { NUMBER, PIECES, UNIT } from './spokenNumbers'
import { cutWords, KNOWN, readList, readPattern, readTable, type WordReader } from './tokens'
import { type ScreenWord, type SpokenWord, VOCABULARY } from './vocabulary'
import { readProductCode, type ShopWords } from './words'

const readVocabulary = readTable(VOCABULARY)
const readUnitShown = readPattern<ScreenWord>(
  new RegExp(`按(${UNIT})(?:卖|算|填写?|显示|计价|报价)?`),
  KNOWN,
  ([, unit = '']) => ({ kind: 'countedBy', unit }),
)

/** "太小了", and "有点长": why something is changed, not to what. */
const readComplaint = readPattern<ScreenWord>(
  /(?:还是)?(?:有一?点|太|偏|不够|还是)[大小长短松紧肥瘦贵](?:了点?)?|[大小长短松紧肥瘦]了点?|不合适|不合身|不好看|不喜欢|[穿塞装]不[下上]/,
  KNOWN,
  () => ({ kind: 'correction', isOfSize: true }),
)
/** "按八十算", and "一共给两百六" */
const readAheadOfAmount = readPattern<ScreenWord>(
  new RegExp(`[按给](?=${NUMBER})`),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
/** "刚才那件" */
const readPointing = readPattern<ScreenWord>(
  new RegExp(`(?:刚才)?那[${PIECES}]|[那这][批款些]`),
  KNOWN,
  () => ({
    kind: 'filler',
  }),
)
/** "价格不变", and "其他的不动" */
const readUnchanged = readPattern<ScreenWord>(
  /(?:(?:其[他它余]|剩下|别|数量|件数|价格|价钱|价|钱|颜色|尺码|码数|单价|总价|总数)的?(?:都|也|还是|还)?)+(?:不[变动改]|没[变错动]|照旧|不用[改动变]|对的?)了?(?=$|[，。,；;！!])|(?:数量|件数|颜色|尺码|码数)的?(?:都|也|还是|还)?一样的?(?=$|[，。,；;！!])/,
  KNOWN,
  () => ({ kind: 'filler', says: 'enough' }),
)
/** "不是再两件，是一共两件" */
const readRefusedMore = readPattern<ScreenWord>(
  new RegExp(`不是(?:再|又|多|加)${NUMBER}${UNIT}[，,]?(?=是?(?:一共|总共|就|只))`),
  KNOWN,
  () => ({ kind: 'filler' }),
)
/** "还是七十五吧": what is named last holds. */
const readRather = readPattern<ScreenWord>(
  new RegExp(
    `还是(?=${NUMBER}(?!${UNIT}|[码折\\d]))|(${NUMBER})就(?=\\1)|${NUMBER}(?:不好听|太少|太低|太高|太贵)了?[，,]?(?=${NUMBER})`,
  ),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
/** "27到31一样四条" */
const readAlikeCount = readPattern<ScreenWord>(
  new RegExp(`一样(?=${NUMBER}${UNIT})`),
  KNOWN - 1,
  () => ({ kind: 'each' }),
)
/** "太多了，拿三件" */
const readTooMany = readPattern<ScreenWord>(
  new RegExp(`(?:有点|拿|太)多了[，,][拿来要给调送退]?(?=${NUMBER}${UNIT})`),
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'inAll' }),
)
/** "另外两件也要" */
const readOthers = readPattern<ScreenWord>(
  new RegExp(`另外?(?=${NUMBER}${UNIT}也?[要拿])`),
  KNOWN - 1,
  () => ({ kind: 'deed', deed: 'more' }),
)
/** "进了两样": which, is said next. */
const readHowManyKinds = readPattern<ScreenWord>(
  /[进来要拿退调买]了?[两三四五六几][样款种](?=[，。,；;])/,
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'enough' }),
)
/** "不是五件，是六件": only the second holds. */
const readRefusedCount = readPattern<ScreenWord>(
  new RegExp(`(?:不是${NUMBER}${UNIT}|${NUMBER}${UNIT}太[多少]了?)[，,]?(?=是?${NUMBER}${UNIT})`),
  KNOWN,
  () => ({ kind: 'correction' }),
)

export function readSentence(text: string, words: ShopWords, page: Page): readonly SpokenWord[] {
  const known = withLines(words, page)
  const readers = [
    readVocabulary,
    readPageWords(page),
    readSpaces,
    readUnitShown,
    readComplaint,
    readAheadOfAmount,
    readPointing,
    readRefusedCount,
    readRefusedMore,
    readHowManyKinds,
    readOthers,
    readTooMany,
    readAlikeCount,
    readRather,
    readUnchanged,
    readLastWords(page),
    ...(isTransfer(page) ? [] : [readGift]),
    ...FIGURES,
    ...readSpecs(known, page.context.specAxes),
    ...readNames(known),
    ...readShortNames(known),
    readButtons(page),
    ...readFields(page),
  ]
  return settleNeighbours(settleOnPage(cutWords(text, readers), page), known, page)
}

const readSpaces: WordReader<ScreenWord> = (text, at) => {
  const length = /^\s+/.exec(text.slice(at))?.[0].length ?? 0
  return length > 0 ? [{ word: { kind: 'filler' }, length, cost: 0 }] : []
}

/** What stands on the screen may not have reached the server yet. */
function withLines(words: ShopWords, { context }: Page): ShopWords {
  const { productLines = [] } = context
  const listed = productLines.map(({ label = '' }) =>
    readProductCode(label.replace(/^第\d+行\s*/, '')),
  )
  return { ...words, products: [...words.products, ...listed] }
}

/** "包送她": that costs nothing; a transfer only sends it. */
const readGift = readPattern<ScreenWord>(
  /(?:送[她他]的?[，,]?)?(?:不要钱|不算钱|没算钱|免费)|送[她他](?:的|(?=[，。,]|$))/,
  KNOWN - 1,
  () => ({ kind: 'yuan', value: 0 }),
)

/** Of goods that stand there the last character is enough: 包 for 手提包. */
function readLastWords({ context: { productLines = [] } }: Page): WordReader<ScreenWord> {
  const names = productLines.map(({ label = '' }) => label.slice(-1))
  return readList(
    names
      .filter((name) => /[\u4e00-\u9fff]/.test(name))
      .map((name) => [name, { kind: 'product', name }] as const),
  )
}

const PAUSE = /[，。,；;！!？?]|然后/
const PRESSING =
  /^(?:(?:付款|支付|收款)方式)?(?:打开|点一?下?|切换到|换到|改成|换成|是|付|用|选择?)?/

/** A label counts as a whole clause only: 来换货 presses nothing. */
function readButtons({ operables }: Page): WordReader<ScreenWord> {
  const buttons = new Map<string, string | undefined>()
  for (const { type, enabled, targetRef, label, aliases = [] } of operables) {
    if (type !== 'button' || enabled === false) continue
    for (const name of new Set([label, ...aliases].map(withoutSpaces))) {
      // Of several with one name nobody knows which is meant.
      buttons.set(name, buttons.has(name) ? undefined : targetRef)
    }
  }
  return (text, at) => {
    const isStart = /(?:^|[，。,；;！!？?]|然后)\s*$/.test(text.slice(0, at))
    if (!isStart) return []
    const [clause = ''] = text.slice(at).split(PAUSE, 1)
    const said = withoutSpaces(clause)
    const targetRef = buttons.get(said) ?? buttons.get(said.replace(PRESSING, ''))
    // Before any other meaning of the words.
    if (!targetRef) return []
    const kind = targetRef.startsWith('footer/') ? 'save' : 'button'
    return [{ word: { kind, targetRef }, length: clause.length, cost: KNOWN - 1 }]
  }
}

function withoutSpaces(text: string): string {
  return text.replace(/\s+/g, '')
}

const PRODUCT_FIELDS: readonly (readonly [field: string, names: readonly string[]])[] = [
  ['productCode', ['款号', '货号', '商品编码']],
  ['barcode', ['条码']],
  ['categoryName', ['分类']],
  ['description', ['备注', '说明']],
]
const CODES = ['productCode', 'barcode']
/** Read out, a code ends where its digits do. */
const CODE = '[a-z\\d〇幺零一二三四五六七八九-]+'
const WRITING = '[:：\\s]*(?:改成|改为|设为|写上?|填|是|叫|为)?\\s*'

/** What a field of text is to hold: all that is said behind its name, whatever the words mean elsewhere. */
function readFields(page: Page): readonly WordReader<ScreenWord>[] {
  if (isForm(page)) return PRODUCT_FIELDS.map(([field, names]) => readField(field, names))
  return page.operables
    .filter(
      ({ type, targetRef, value }) =>
        type === 'input' && typeof value === 'string' && /^(?:document|search)\//.test(targetRef),
    )
    .map(({ targetRef, label, aliases = [] }) => readField(targetRef, [label, ...aliases]))
}

function readField(field: string, names: readonly string[]): WordReader<ScreenWord> {
  const isCode = CODES.includes(field)
  const said = names.map((name) => name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')).join('|')
  const value = isCode ? CODE : '[^，。,；;！!？?]+?(?=\\s*(?:[，。,；;！!？?]|然后|$))'
  return readPattern(
    new RegExp(`(?:${said})${WRITING}(${value})`, 'i'),
    KNOWN,
    ([, written = '']) => {
      const text = isCode ? normalizeSpokenDigitSequences(written).toUpperCase() : written
      const isEmptied = /^(?:清空|清除|删掉|去掉|不要)了?$/.test(written)
      return { kind: 'field', field, value: isEmptied ? '' : text }
    },
  )
}
