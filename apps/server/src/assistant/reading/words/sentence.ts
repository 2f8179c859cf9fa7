/** The words of a sentence that was said to a screen, or at home to sell something. */

import { normalizeSpokenDigitSequences } from '@corvane/shared/recognition'
import { isForm, type Page } from '../page'
import { payForAll } from '../settled/allTogether'
import { settleNeighbours } from '../settled/neighbours'
import { settlePayments, settlePrices } from '../settled/settleMoney'
import { readAsides } from './asides'
import {
  readCorrected,
  readNotSoMany,
  readNotThese,
  readSlipBehind,
  readWrongOther,
} from './corrections'
import { FIGURES } from './figures'
import { readLikeBefore } from './likeBefore'
import { readLikeOthers } from './likeOthers'
import { readNames } from './names'
import { readPageWords, settleOnPage } from './pageWords'
import { readPaymentWords } from './paymentWords'
import { readPriceWords } from './priceWords'
import { readSayings } from './sayings'
import { readShortNames } from './shortNames'
import { readSpecs } from './specs'
import { UNIT } from './spokenNumbers'
import { passOver } from './stories'
import { cutWords, KNOWN, readList, readPattern, readTable, type WordReader } from './tokens'
import { type ScreenWord, type SpokenWord, VOCABULARY } from './vocabulary'
import { readProductCode, type ShopWords } from './words'

const readVocabulary = readTable(VOCABULARY)
const readUnitShown = readPattern<ScreenWord>(
  new RegExp(`按(${UNIT})(?:卖|算|填写?|显示|计价|报价)?`),
  KNOWN,
  ([, unit = '']) => ({ kind: 'countedBy', unit }),
)

export function readSentence(text: string, words: ShopWords, page: Page): readonly SpokenWord[] {
  const known = withLines(words, page)
  const readers = [
    // Of the same words, those of the screen hold.
    readPageWords(page),
    ...readLikeBefore(page),
    readVocabulary,
    readSpaces,
    readUnitShown,
    ...readSayings,
    readLikeOthers(known),
    readAsides(known),
    ...readPriceWords(page),
    ...readPaymentWords(page),
    readCorrected(page),
    readNotSoMany(page),
    readNotThese(page),
    readSlipBehind,
    readWrongOther,
    readLastWords(page),
    ...FIGURES,
    ...readSpecs(known, page.context.specAxes),
    ...readNames(known),
    ...readShortNames(known),
    // "小周说要两件": who works here is nobody's customer, unless he is one, too.
    readList<ScreenWord>(known.clerks.map((name) => [name, { kind: 'filler' }])),
    readButtons(page),
    ...readFields(page),
  ]
  const heard = cutWords(text, readers)
  const ordered = settleOnPage(settlePayments(heard, page), page)
  const priced = settlePrices(settleNeighbours(ordered, known, page), known, page)
  const settled = payForAll(priced, page)
  // On the form of new goods any word may be about them.
  return isForm(page) ? settled : passOver(settled, heard)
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
    const named = buttons.get(said)
    const targetRef = named ?? buttons.get(said.replace(PRESSING, ''))
    // Before any other meaning of the words; but 微信 alone says that she pays like this.
    if (!targetRef || named?.includes('/paymentMethod/')) return []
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
    .map(({ targetRef, label, aliases = [] }) =>
      readField(targetRef, [
        label,
        ...aliases,
        ...(label.includes('备注') ? ['单子上注明', '单上注明', '注明', '写明', '标注'] : []),
      ]),
    )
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
