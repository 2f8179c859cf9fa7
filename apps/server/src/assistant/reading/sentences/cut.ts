/** The words of a sentence that was said to a screen. */

import type { ScreenAgentOperable, ScreenAgentScreenId } from '@corvane/shared/ai'
import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import { pinyinKey, pinyinSyllables, rememberByText } from '@corvane/shared/recognition'
import { groupBy } from '@corvane/shared/records'
import { readSpecs } from '../words/specs'
import { MOVING, readNumber } from '../words/spokenNumbers'
import { cutWords, KNOWN, readList, readPattern, readTable, type WordReader } from '../words/tokens'
import { lastClause } from './asides'
import { goodsOf, type Shown } from './cursor'
import { FIGURES, readAdded, readMixed, readPartPaid } from './figures'
import { readGoodsNames, readUnknownName } from './names'
import { countAll, isMeant, readLabel } from './plan/lines'
import type { Screen } from './plan/screen'
import { PARTNERS, wordsOf } from './vocabulary'
import type { Heard, Word } from './wishes'

/** Each choice of a question is read, too. */
const tableOf = rememberByText((screenId: ScreenAgentScreenId) => readTable(wordsOf(screenId)))

export function cutSentence(text: string, screen: Omit<Screen, 'words'>): readonly Heard[] {
  const { screenId, page, lines, shop, isForm, isBought } = screen
  const partners = isForm || isBought ? 'suppliers' : PARTNERS[screenId]
  const held = lines.flatMap(({ cells = [] }) => cells.flatMap((cell) => cell.axis2Value ?? []))
  // A purchase may bring other colours.
  const near = isForm || isBought ? [] : shop.products.flatMap((each) => each.colors ?? [])
  const written = text
    .replace(/[,;；。：!！]|:(?!\d)/g, '，')
    .replace(/[两二三四](?=叉L)/gi, (said) => `${readNumber(said)}`)
    .replace(/叉(?=叉*L)/gi, 'X')
  const words = cutWords<Word>(written, [
    readPattern(/\s+/, 0, () => ({ kind: 'particle' })),
    // The field 便宜 is one of the document, and goods are made cheaper, too.
    tableOf(screenId),
    ...readControls(page.operables),
    ...FIGURES,
    readMixed(shop),
    ...(isBought ? [] : [readPartPaid]),
    ...(screenId === 'salesReturnExchange' ? [readAdded] : []),
    ...(partners ? readPartners(written, [...shop[partners], WALK_IN_DISPLAY_NAME]) : []),
    ...readGoodsNames(shop, isForm),
    ...(isForm && !lines[0]?.label ? [readUnknownName] : []),
    ...readSpecs(shop, held, near),
  ])
  return words
    .map((word, at) => readAll(word, words.slice(0, at), screen))
    .flatMap((word, at) => [
      ...(bringsMore(words, at) ? [pauseAt(word.from)] : []),
      ...readDropped(readDozen(word, words, screen), words, at),
    ])
}

/** "包不打折，别的打九折", and "俩包一共180", where nothing but these bags stands there */
function readAll(word: Heard, ahead: readonly Heard[], { lines }: Shown): Heard {
  const { text, from, to } = word
  const isAnyKept = ahead.some((one) => one.kind === 'percent' && one.value === 0)
  if (word.kind === 'rest' && isAnyKept) return { kind: 'all', text, from, to }
  const count = ahead.at(-1)
  const isOfLines = lines[1] && count?.kind === 'count' && count.quantity === countAll(lines)
  // "再来两个包" brings others.
  if (word.kind !== 'goods' || !isOfLines || ahead.at(-2)?.kind === 'deed') return word
  const isNamed = lines.every((line) => isMeant(readLabel(line), word))
  return isNamed ? { kind: 'particle', text, from, to } : word
}

const pauseAt = (at: number) => ({ kind: 'pause', text: '', from: at, to: at }) as const

/** "26011黑色M再加一双袜子": the pair is no shirt. */
function bringsMore(words: readonly Heard[], at: number): boolean {
  const [verb, count, goods] = words.slice(at, at + 3)
  const isMore = verb?.kind === 'deed' && /^(?:[再又]|还要)/.test(verb.text)
  if (!isMore || count?.kind !== 'count' || goods?.kind !== 'goods') return false
  return !lastClause(words.slice(0, at)).some(({ kind }) => kind === 'count')
}

/** A dozen are twelve, unless the shop sells these goods in 打 of ten. */
function readDozen(word: Heard, words: readonly Heard[], screen: Shown): Heard {
  if (!/^(?:count|per)$/.test(word.kind) || !word.text.endsWith('打')) return word
  const pause = words.find(({ kind, from }) => kind === 'pause' && from > word.from)
  const said = words.filter(({ from }) => from < (pause?.from ?? Infinity))
  if (goodsOf(said, screen).some(({ packUnit }) => packUnit === '打')) return word
  const dozens = word.kind === 'count' ? word.quantity : 1
  return { ...word, kind: 'count', quantity: 12 * dozens, unit: '件' }
}

/** "包算了" is about the bag that stands there, "包算了一百" its price, and "三件算了，两件" corrects what was said. */
function readDropped(word: Heard, words: readonly Heard[], at: number) {
  const isPrice = /number|yuan/.test(words[at + 1]?.kind ?? '')
  if (isPrice || !/^(?:还是|就)?算了/.test(word.text)) return [word]
  const told = lastClause(words.slice(0, at)).filter(({ kind }) => !/particle|and|all/.test(kind))
  const isOfGoods = told.every(({ kind }) => /goods|place|color|size|this/.test(kind))
  if (!told[0] || !isOfGoods) return [word]
  // "包算了一双袜子" drops no pair.
  return [{ ...word, kind: 'deed', deed: 'remove' } as const, pauseAt(word.to)]
}

/** Each is looked for at each character of the sentence, and no screen has as many. */
const MOST_CONTROLS = 200

/** The fields and buttons of the screen, by the labels and aliases that the device gives for them. */
function readControls(operables: readonly ScreenAgentOperable[]): readonly WordReader<Word>[] {
  // Whom and what it is about is said by names, and lines by theirs.
  const others = /^(?:header|search|collections|form\/productCode)/
  const controls = operables
    .filter(({ targetRef, lineRef }) => !lineRef && !others.test(targetRef))
    .slice(0, MOST_CONTROLS)
  const texts = controls.filter(({ type, value }) => type === 'input' && typeof value === 'string')
  const find = (said: string, type: ScreenAgentOperable['type']) =>
    controls.find((each) => each.type === type && namesOf(each).includes(said))?.targetRef
  const named = controls.flatMap(namesOf).map((said): readonly [string, Word] => {
    return [said, { kind: 'control', field: find(said, 'input'), button: find(said, 'button') }]
  })
  return [...texts.map(readText), readList(named)]
}

const namesOf = ({ label, aliases = [] }: ScreenAgentOperable) => [label, ...aliases]

/** Up to the end of its clause a field takes whatever is said, and in "周六来取，备注一下" what was said ahead. */
function readText(field: ScreenAgentOperable): WordReader<Word> {
  // Fields may be called anything.
  const names = namesOf(field).map((name) => name.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
  const name = `(?:${names.join('|')})`
  const said = `((?=[今明后下晚周星礼改过回])[^，]*来[拿取])，(?:帮我)?${name}一下(?=$|，)|(?:[写加记]一?个?)?${name}(?:写?一下|写[上个]?|是|改成|改为)?，?((?!一下$)(?:(?!然后)[^，])+(?:，[^，]*来[拿取])?)`
  return readPattern(said, KNOWN, ([, ahead = '', value = ahead]) => {
    return { kind: 'value', targetRef: field.targetRef, value: value.trim() }
  })
}

/** More than any two known words: 黑白服饰 is no reason to take 黑白 for a supplier. */
const BEGINNING = 2 * KNOWN + 1
/** More than four known words: only where nothing else explains the characters. */
const GUESS = 4 * KNOWN
const SURNAMES =
  '王李张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗梁宋郑谢韩唐冯于董萧程曹袁邓许傅沈曾彭吕苏卢蒋蔡贾丁魏薛叶阎余潘杜戴夏钟汪田任姜范姚谭廖邹熊陆郝孔崔康邱秦史顾侯邵孟龙段雷汤尹黎易武乔贺赖龚'
/** Whoever is new to the shop: nobody else is named so plainly as 周姐, and as 王五 in "王五26011黑色M两件". */
const STRANGER = `[\\u4e00-\\u9fff](?:[姐哥总姨]|老板娘?|女士|先生|老师)|(?<=^|[，\\s给])(?:[小老阿][${SURNAMES}]|[${SURNAMES}][\\u4e00-\\u9fff]{1,2}(?<![拿买要退换还试])(?=\\d{4}|[，${MOVING}]))|(?<=(?:客户|供应商)(?:是|叫|改成|换成)?)(?![不没要说想嫌也是叫改换])[^\\d\\s，]{2,3}(?=$|，)`

/** Customers, suppliers and shops, by their names and the beginnings of them. */
function readPartners(text: string, names: readonly string[]): readonly WordReader<Word>[] {
  const partner = (name: string): Word => ({ kind: 'partner', name })
  return [
    readList<Word>(names.map((name) => [name, partner(name)])),
    readList<Word>(
      names.flatMap((name) => partsOf(name, names).map((said) => [said, partner(name)])),
      BEGINNING,
    ),
    readPattern(/(?<!\d)1[3-9]\d{9}(?!\d)/, KNOWN - 1, ([phone]) => ({ kind: 'partner', phone })),
    readPattern(STRANGER, GUESS, ([name]) => partner(name)),
    readSounds(text, names),
  ]
}

/** Recognisers write names as they sound: 小亚服饰 is 小雅服饰. Shorter ones sound like too much else. */
function readSounds(text: string, names: readonly string[]): WordReader<Word> {
  const syllables = pinyinSyllables(text)
  const long = names.filter((name) => name.length > 2)
  const bySound = groupBy(long, pinyinKey)
  const lengths = [...new Set(long.map((name) => name.length))]
  return (_, at) =>
    lengths.flatMap((length) => {
      const alike = bySound.get(syllables.slice(at, at + length).join(''))
      if (!alike) return []
      return [{ word: { kind: 'partner', name: alike[0], alike }, length, cost: KNOWN + 1 }]
    })
}

/** 东街, 东街店 and 分店 for 东街分店, unless another is called so, too. Names of people are too short to be cut. */
function partsOf(name: string, names: readonly string[]): readonly string[] {
  if (name.length < 4) return []
  const beginnings = [...name].map((_, length) => name.slice(0, length)).slice(2)
  const street = /^(.+)分店$/.exec(name)?.[1]
  const isOnly = (said: string) => names.every((other) => other === name || !other.includes(said))
  return [...beginnings, ...(street ? [`${street}店`, '分店'] : [])].filter(isOnly)
}
