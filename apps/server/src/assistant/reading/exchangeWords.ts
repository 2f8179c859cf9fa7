/** What people say on an exchange only: above all the money that is left between what came back and what is taken. */

import type { Page } from './page'
import { countPieces } from './plans/held'
import { NUMBER, readNumber, UNIT } from './spokenNumbers'
import { clauseBefore, clauseBehind } from './state'
import { KNOWN, readPattern, readTable, type WordReader } from './tokens'
import type { DifferenceSide, ScreenWord, SpokenWord } from './vocabulary'

export function readExchangeWords({
  context: { productLines = [] },
}: Page): WordReader<ScreenWord> {
  const isTaken = productLines.some(({ collectionRef }) => collectionRef === 'salesExchangeOut')
  // Where two were brought back, one that is kept would have to go.
  const back = productLines.filter(({ collectionRef }) => collectionRef === 'salesExchangeReturn')
  const isOneBack = countPieces(back) === 1
  const readers = [
    ...DIFFERENCES,
    readMoved,
    readPaidBy,
    readDescribed,
    readChosen,
    readRefunded,
    ...(isTaken ? [readEven, readOfThese] : [readNothingTaken, readBehindAmount]),
    ...(isOneBack ? [readKept] : isTaken ? [] : [readStaying, readOther, readSomeOnly]),
  ]
  return (text, at) => readers.flatMap((read) => read(text, at))
}

const WHO = '(?:[她他您]们?|客人|顾客)'

/** "换条贵点的，26040灰色M", and "挑了同价的26032": what these are says the name. */
const readDescribed = readPattern<ScreenWord>(
  /(?:[贵好新厚薄长短]|便宜)(?:一?点儿?|些)?的|(?:同|一样)(?:价钱|价格|价)的(?!$|[，。,；;！!])/,
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)
/** "另外那件她不退了" is one of them. */
const readOther = readPattern<ScreenWord>(
  /另外?的?[那一]?([件条个双])(?=[^，。,]*(?:留|不退|不换|别退))/,
  KNOWN - 2,
  ([, unit = '']) => ({ kind: 'count', quantity: 1, unit }),
)
/** "就换一条，另一条她留着" */
const readSomeOnly = readPattern<ScreenWord>(
  new RegExp(`[就只][换退]${NUMBER}${UNIT}(?=[，,]另[^，。,]*(?:留|不退|不换|别退))`),
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)
/** "裙子她留着，不退", where others are brought back, too */
const readStaying = readPattern<ScreenWord>(
  new RegExp(
    `(?:${WHO}|自己|就|都|先|还是)*(?:留着|留下|不退|别退|(?<=[^，。,；;！!])不换)(?:自己)?[穿用]?了?(?=$|[，。,；;！!])`,
  ),
  KNOWN - 2,
  () => ({ kind: 'deed', deed: 'remove' }),
)
/** "进来26006黑色M一件，出去26018藏青M一件" */
const readMoved = readTable<ScreenWord>([
  [{ kind: 'deed', deed: 'giveBack' }, '收回 收回来 收回来了 进来'],
  [{ kind: 'deed', deed: 'takeOut' }, '出去'],
])
const START = '(?<=^|[，。,；;！!])'
/** Behind it only how it is paid, and courtesies: in 退2001红色 it is no amount. */
const AMOUNT = `(${NUMBER})(?:块钱?|元)?(?=[走用钱就行好可以算吧了啊给她他您我的现金微信支付宝转账刷卡退收补找先记挂欠赊着成得免要不抹]*(?:$|[，。,；;！!]))`
const METHOD = '(?:现金|微信|支付宝|转账|刷卡|银行卡)'
const DIFFERENCE = '(?:差价|差额|差|多出来?|多)的?'
const WAIVED = `(?:就|都|也)*(?:免|算|抹|不要|不收|不用?${WHO}?[补给付])(?:了|掉|吧)*`

/** "按两百二退" */
const readBehindAmount = readPattern<ScreenWord>(
  new RegExp(`(?<=按${NUMBER}(?:块钱?|元)?)退(?:的|吧)?(?=$|[，。,；;！!])`),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)

function readDifference(
  pattern: string,
  read: (found: RegExpExecArray) => readonly [DifferenceSide, number | undefined],
): WordReader<ScreenWord> {
  return readPattern(new RegExp(pattern), KNOWN - 1, (found) => {
    const [side, yuan = 0] = read(found)
    return { kind: 'difference', side, yuan }
  })
}

const DIFFERENCES: readonly WordReader<ScreenWord>[] = [
  // "她再补五十", and "收她十块"; but who 付了五十 may owe the rest.
  readDifference(
    `(?:${START}(?:${WHO}|那|就|还|再|只|要|得|差价|差额|一共|总共|一起|合计)*(?!付了)[贴添加收付]|补的?)(?:了|我们?|${WHO}|差价)*${AMOUNT}`,
    ([, said]) => ['collected', readNumber(said)],
  ),
  readDifference(`${AMOUNT}${WHO}?[给付补]了`, ([, said]) => ['collected', readNumber(said)]),
  // "三百零九给她", and "二十块转她支付宝"
  readDifference(`${START}(${NUMBER})(?:块钱?|元)?[给转退找](?:给|回)?${WHO}`, ([, said]) => [
    'refunded',
    readNumber(said),
  ]),
  // "她再给四十", and "七十她微信转我了"
  readDifference(`${START}${WHO}(?:再|又|还|也|就)*给${AMOUNT}`, ([, said]) => [
    'collected',
    readNumber(said),
  ]),
  readDifference(
    `${START}(${NUMBER})(?:块钱?|元)?(${WHO})?(?=${METHOD}([退找])?)`,
    ([, said, who, way]) => [way ? 'refunded' : who ? 'collected' : 'either', readNumber(said)],
  ),
  // "找回她一百"
  readDifference(
    `${START}(?:那|就|还|再|只|要|得|给|差价|差额|${WHO})*[退找返](?:回|还|给|了|${WHO}|差价)*${AMOUNT}`,
    ([, said]) => ['refunded', readNumber(said)],
  ),
  // "差的二十退给她", "多出十九", and 差价三十 that may go either way
  readDifference(
    `${DIFFERENCE}(?:是|有)?${AMOUNT}(?:(?:就|再|都)?([退找补])(?:给)?${WHO}?)?`,
    ([, said, way]) => [way === '补' ? 'collected' : way ? 'refunded' : 'either', readNumber(said)],
  ),
  // "便宜了十块，退给她", and "贵了二十"
  readDifference(
    `${START}(便宜|贵)了${AMOUNT}(?:[，,](?:再|就)?[退找补付](?:给|回|我们?|${WHO})*(?=$|[，。]))?`,
    ([, way, said]) => [way === '贵' ? 'collected' : 'refunded', readNumber(said)],
  ),
  // "多的钱还给客人": that is what the goods leave open.
  readPattern(
    new RegExp(`${DIFFERENCE}(?:钱|部分)*[退找还返补](?:给|回|了|${WHO})*(?=$|[，。！!])`),
    KNOWN - 1,
    () => ({ kind: 'filler', says: 'enough' }),
  ),
  // "差价免了", "多出来九块算了", and 不用补
  readDifference(
    `(?:${NUMBER}(?:块钱?|元)?的?)?${DIFFERENCE}(?:${AMOUNT})?(?:钱|的)*${WAIVED}`,
    () => ['collected', 0],
  ),
  // "差价别退了" alone; what is said behind it is given for the rest.
  readDifference(
    `${DIFFERENCE}(?:钱|就|也)*(?:不|别)[用要]?(?:退|找)(?:给?${WHO})?了?(?=$|[。！!])`,
    () => ['refunded', 0],
  ),
  readPattern(
    new RegExp(`${DIFFERENCE}(?:钱|就|也)*(?:不|别)[用要]?(?:退|找)(?:给?${WHO})?了?(?=[，,])`),
    KNOWN - 1,
    () => ({ kind: 'filler' }),
  ),
  // "原价换，不收钱"; but what is given besides costs nothing.
  readDifference('(?<!.*[送赠搭].*)不用?(?:补|[收要加给付](?=钱|差价))(?:钱|差价)?', () => [
    'collected',
    0,
  ]),
  readDifference(
    '不用?补(?:钱|差价)?(?:也?不用?[退找](?:钱)?)|(?:钱|零钱)?不用[找退](?:了|钱|零)?|不[找退补][也]?不[找退补]|不找[钱零]?了?(?=$|[，。,；;！!])|两清|扯平|平换|没有?差价|差价没有',
    () => ['either', 0],
  ),
]
/** "差的记账", "退现金" and "微信收的": how it is paid says the word beside these. */
const readPaidBy = readPattern<ScreenWord>(
  new RegExp(
    `${START}(?:${DIFFERENCE}|补的)(?:钱|部分)?(?=.{0,2}(?:[记挂欠赊]|${METHOD}))|[退收付给补找走用](?=${METHOD})|(?<=${METHOD})[退收付给补找转结](?:给|掉|清)?(?:我们?|${WHO})?[了的]?|(?:钱|款)?原路(?:退|返)?(?:回|还)?|[原同等]价(?=换)|给(?=换|拿|来[件条个])|换个?(?:大小|尺?码|号|颜?色)(?=[，,])`,
  ),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
const readEven = readPattern<ScreenWord>(
  /价钱?格?都?一样的?|(?:[两三]?[件条个]|都)*一样的?价钱?格?|(?:还是)?一件换一件|一换一/,
  KNOWN - 1,
  ([said]) =>
    said.includes('换')
      ? { kind: 'filler', says: 'enough' }
      : { kind: 'difference', side: 'either', yuan: 0 },
)
/** "看中26026": who brings goods back wants these instead. */
const readChosen = readPattern<ScreenWord>(
  /(?:[又还也再]?(?:看[中上]|相中|[挑选]中?|想要)了?|[改想](?:拿|要|换|买|选|挑)成?|调换?成?(?=[个件条]))(?!的)/,
  KNOWN - 1,
  () => ({ kind: 'deed', deed: 'takeOut' }),
)
/** "其中一件要雾蓝", of those that are taken */
const readOfThese = readPattern<ScreenWord>(
  new RegExp(`(?:其中|里[头面])(?:有|的)?(?=${NUMBER}${UNIT})`),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
const readNothingTaken = readTable<ScreenWord>([
  [
    { kind: 'filler', says: 'enough' },
    '不换了 不换 没货换 没货换了 没码换 没码换了 没得换 没得换了',
  ],
])
/** "一件换L，一件退钱": nothing is taken instead of that one. */
const readRefunded = readPattern<ScreenWord>(
  new RegExp(
    `(?:另外?|剩下)?的?${NUMBER}${UNIT}(?:直接|就|都|给|只|${WHO})*退(?:[钱款]|现金|掉)了?`,
  ),
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'enough' }),
)
/** "另一件她留着穿" */
const readKept = readPattern<ScreenWord>(
  /另外?[一两]?[件条个][她他]?(?:自己)?留着?穿?了?/,
  KNOWN - 1,
  () => ({ kind: 'filler', says: 'enough' }),
)

/** "大一号" and "给她29的": who brings something back wants that instead. */
export function swapUnsaid(words: readonly SpokenWord[]): readonly SpokenWord[] {
  return words.flatMap((word, at) => {
    const isGiven = /^给[她他您]/.test(word.text) && clauseBehind({ words, at }).some(isNaming)
    const isOther = /^[大小]一/.test(word.text) && word.kind === 'size'
    const clause = [...clauseBefore({ words, at }), ...clauseBehind({ words, at })]
    const isSaid = clause.some(({ kind, text }) => kind === 'deed' || /^给[她他您]/.test(text))
    if (!(isGiven || isOther) || isSaid) return [word]
    const { from } = word
    return [{ kind: 'deed', deed: 'takeOut', text: '', from, to: from } as const, word]
  })
}

function isNaming({ kind }: SpokenWord): boolean {
  return kind === 'color' || kind === 'size' || kind === 'product'
}
