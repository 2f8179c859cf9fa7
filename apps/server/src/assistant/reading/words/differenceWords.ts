/** The money that is left between the goods that came back and those that are taken for them. */

import { END } from './amounts'
import { NUMBER, readNumber } from './spokenNumbers'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { DifferenceSide, ScreenWord } from './vocabulary'

export const WHO = '(?:[她他您]们?|客人|顾客)'
const START = '(?<=^|[，。,；;！!])'
/** Behind it only how it is paid, and courtesies: in 退2001红色 it is no amount. */
const AMOUNT = `(${NUMBER})(?:块钱?|元)?(?=[走用钱就行好可以算吧了啊给她他您我的现金微信支付宝转账刷卡退收补找先记挂欠赊着成得免要不抹差价额]*(?:$|[，。,；;！!]))`
const METHOD = '(?:现金|微信|支付宝|转账|刷卡|银行卡)'
const DIFFERENCE = '(?:差价|差额|差|多出来?|多)的?'
const WAIVED = `(?:就|都|也)*(?:免|算|抹|不要|不收|不用?${WHO}?[补给付])(?:了|掉|吧)*`

/** "差价六十她补了", "差五十，她扫码给了" and "剩下的钱退给她": nothing but the money that is left, and which way it goes. */
const LEFT = '(?:差价|差额|差的?|多(?:出来?)?的|(?:剩|余)下?的?(?=钱|部分|\\d)|找零|补的?)'
const SUM = `(${NUMBER})(?:块钱?|元)?`
const MOVING = `(?:钱|部分|款|是|有|${WHO}|[给付补收退找还返转贴]|到账|[到回过]|[了的吧]|就?[行好]|就|再|都|也|已经?|直接|当场|刚|刚刚|扫码?|${METHOD})`
const ALL_LEFT = new RegExp(
  `^(?:${MOVING}|只|让)*${LEFT}${MOVING}*(?:[，,]?${SUM}${MOVING}*(?:[，,]${MOVING}+)?)?${END}`,
)

const readLeft: WordReader<ScreenWord> = (text, at) => {
  if (at > 0 && !/[，。,；;！!]/.test(text.charAt(at - 1))) return []
  const [clause = '', sum] = ALL_LEFT.exec(text.slice(at)) ?? []
  const isRefunded = new RegExp(`[退找还返]|给${WHO}`).test(clause)
  const isCollected = new RegExp(`[补付收贴]|${WHO}.*[给转扫]`).test(clause)
  const length = clause.split(new RegExp(METHOD), 1)[0]?.length ?? 0
  if (length === 0 || (!sum && !isRefunded && !isCollected)) return []
  const side = isRefunded ? 'refunded' : isCollected ? 'collected' : 'either'
  const yuan = readNumber(sum)
  const word: ScreenWord =
    yuan === undefined ? { kind: 'filler', says: 'enough' } : { kind: 'difference', side, yuan }
  return [{ word, length, cost: KNOWN - 2 }]
}

/** No exchange leaves as much open. */
const LEAST_NUMBER = 10_000

function readDifference(
  pattern: string,
  read: (found: RegExpExecArray) => readonly [DifferenceSide, number | undefined],
): WordReader<ScreenWord> {
  return readPattern(new RegExp(pattern), KNOWN - 1, (found) => {
    const [side, yuan = 0] = read(found)
    // "退26009，黑色M" names goods.
    return yuan < LEAST_NUMBER ? { kind: 'difference', side, yuan } : undefined
  })
}

export const DIFFERENCES: readonly WordReader<ScreenWord>[] = [
  readLeft,
  // "她再补五十", and "收她十块"; but who 付了五十 may owe the rest.
  readDifference(
    `(?:${START}(?:${WHO}|那|就|还|再|只|要|得|差价|差额|一共|总共|一起|合计)*(?!付了)(?:[贴添加收付]|[肯愿]意?出)|[得要还]*补的?)(?:了|我们?|${WHO}|差价)*${AMOUNT}`,
    ([, said]) => ['collected', readNumber(said)],
  ),
  readDifference(`${AMOUNT}${WHO}?[给付补]了`, ([, said]) => ['collected', readNumber(said)]),
  // "三百零九给她", and "二十块转她支付宝"
  readDifference(`${START}(${NUMBER})(?:块钱?|元)?[给转退找](?:给|回)?${WHO}`, ([, said]) => [
    'refunded',
    readNumber(said),
  ]),
  // "她再给四十", "七十她微信转我了" and "39块收了现金"
  readDifference(`${START}${WHO}(?:再|又|还|也|就)*给${AMOUNT}`, ([, said]) => [
    'collected',
    readNumber(said),
  ]),
  readDifference(
    `${START}(${NUMBER})(?:块钱?|元)?(${WHO}[付给转]?了?|[收补]了?)?(?:[全都]*[退找]了?)?(?=${METHOD}([退找])?)`,
    ([said, yuan, who, way]) => [
      way || /[退找]/.test(said) ? 'refunded' : who ? 'collected' : 'either',
      readNumber(yuan),
    ],
  ),
  // "三十块差价她欠着"
  readDifference(`${START}(${NUMBER})(?:块钱?|元)?的?差[价额]`, ([, said]) => [
    'either',
    readNumber(said),
  ]),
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
export const readPaidBy = readPattern<ScreenWord>(
  new RegExp(
    `${START}(?:${DIFFERENCE}|补的)(?:钱|部分)?(?=.{0,2}(?:[记挂欠赊]|${METHOD}))|[退收付给补找走用](?=${METHOD})|(?<=${METHOD})[退收付给补找转结](?:给|掉|清)?(?:我们?|${WHO})?[了的]?|(?:钱|款)?原路(?:退|返)?(?:回|还)?|[原同等]价(?=换)|给(?=换|拿|来[件条个])|要(?=换成)|换个?(?:大小|尺?码|号|颜?色)(?=[，,])`,
  ),
  KNOWN - 1,
  () => ({ kind: 'filler' }),
)
