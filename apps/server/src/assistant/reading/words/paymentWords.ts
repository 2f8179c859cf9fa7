/** What people say of paying: who has paid how much, what is left to pay, and on whose account it goes. */

import { isExchange, isPurchase, type Page } from '../page'
import { readControl, readPayable } from '../plans/held'
import { AMOUNT, END, ENOUGH, FILLER, money, PERSON, readYuan } from './amounts'
import { LATER } from './sayings'
import { NUMBER, readNumber } from './spokenNumbers'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'

/** What is paid for an exchange is what its goods leave open. */
export function readPaymentWords(page: Page): readonly WordReader<ScreenWord>[] {
  // The debt and account readers are built from the page's present figures, so they hold only for
  // the page they were made for; PAYMENTS needs nothing from it.
  return isExchange(page) ? [] : [...PAYMENTS, ...readDebts(page), ...readAccounts(page)]
}

/**
 * The lookbehind keeps "转账" from being read as money, since METHOD takes it whole.
 */
const MONEY = '(?:钱款?|[货全尾余现]?款子?|(?<!转)账款?|尾数)'
/**
 * "金" is optional, so "现" alone counts as cash here.
 */
const METHOD = '(?:现金?|微信|支付宝|刷卡|转账|银行)'
/** What stands between the money and its verb says only when and how much of it. */
const BETWEEN = `(?:一起|已经?|都|全部?|也|就|当场|直接|今天|刚|先|现在|${PERSON})*`
/**
 * "余下" and "余款" have branches of their own. The bare "余" therefore needs another character behind
 * it, as in "余五十", and doesn't match at the very end of a text. The tail takes in "剩下的钱" as one
 * piece.
 */
const LEFT =
  '(?:剩下?|尾数|尾巴|零头|余下|剩余|其[余他]|差|欠|少|尾款|余款|没付|余(?=[^下款]))的?(?:部分|钱|款)*'
/**
 * With "退" among them, "钱退了" settles the whole just as "钱付了" does.
 */
const PAY = '[付给收转汇交打结退]'
/**
 * It takes both a small sum and a word that waives it: "几毛钱" + "零头" + "抹了", or "三毛五" + "不要了". "零头"
 * alone doesn't match. The same pattern serves two readers: with a comma and an amount behind it,
 * that amount is the total; at the end, the sum is rounded off.
 */
const ODD_CHANGE = `(?:(?:(?:几|${NUMBER})?[毛分块]+钱?的?)?(?:零头|零钱|尾数)|(?:几|${NUMBER})[毛分](?:${NUMBER}分?|钱)?)(?:[她他就都也给]|${PERSON})*(?:[不别][要收算用]|[抹免去算省])[了掉吧]*`
const AWAY = '(?:过去|过来|回来|出去|到账?|掉|上|来)'

/** Ahead of what was paid, and not of what it costs */
const SETTLED = '(?:[付给收转汇交打][^，,]{0,3}|[定订]金|款|现金|微信|支付宝)'

/** "收了两百，其他的不要了" may be about goods. */
const OTHER_GOODS = '(?!(?:其[余他]|剩下?|余下|剩余)的?(?:就|都|也)*不[要收])'

/**
 * Says what a sum is for, not how much it is. The readers that give this word only look at the sum
 * ahead of or behind them and leave it unread, so that it still becomes a word of its own.
 */
const PAID = { kind: 'settles', what: 'paid' } as const

/**
 * Small differences in wording decide between readers here. "一百四收了" is a sum that was paid;
 * "一百四，收了", with a comma, pays in full; "订金一千，收到了" adds nothing, as SETTLED finds "订金" ahead of
 * the sum. Notes are the one case where the sum is worked out here: "三张一百的" gives 3 × 100 = 300,
 * and a part that can't be read counts as 0. On credit, isRest marks that only what is left comes
 * later ("到货付尾款"), while "货款没付" goes without it.
 */
const PAYMENTS: readonly WordReader<ScreenWord>[] = [
  // "287微信到账"
  money(
    `(?<=(?:^|[，,])${NUMBER}(?:块钱?|元)?${METHOD})(?:已经?|都)?(?:到账|到了|收了)了?${END}`,
    PAID,
  ),
  // "货款四百二转账了"
  money(`货款(?=${AMOUNT}${METHOD}(?:已经?|都)*[付打转]?${AWAY}?了?${END})`, PAID),
  // "全款银行转过去了"
  money('(?:银行卡?|网银|对公)(?=[转付打汇](?!账))', { kind: 'method', method: 'other' }),
  // "收了三张一百的", and "收了她两张一百的"
  readPattern(
    new RegExp(`(?<=[付给收]了?${PERSON}?)(${NUMBER})张(${AMOUNT})的?`),
    KNOWN - 1,
    ([, notes, each]) => ({
      kind: 'yuan',
      value: (readNumber(notes) ?? 0) * (readYuan(each) ?? 0),
    }),
  ),
  // "今天只带了一百"
  money(`(?:${PERSON}|今天|身上|手[里上])*(?:只|就)?带了?(?:现金)?(?!\\d{4})(?=${AMOUNT})`, PAID),
  // "她转了我一千二", and "今天给七百"
  money(
    `(?:${MONEY})?(?:[付收转汇交刷]|打[款钱]?|(?:今天|现在|先|只)给)(?:了|给|${AWAY}|${PERSON})*(?=${AMOUNT})`,
    PAID,
  ),
  // "全款转过去了", "钱都付过了", "现结", and "清了"
  money(
    `${MONEY}${BETWEEN}${PAY}(?:${AWAY}|给?${PERSON})?[清完齐掉好过]?了?${END}|${BETWEEN}(?:[付给收结交]?[清齐讫]了|[付收结交]清|[付给收结交][好完]了)${END}|现款?[付结]清?${END}|${MONEY}${BETWEEN}(?:到账|到位)了?${END}|${MONEY}?两清了?${END}|(?:改成?)?全款${END}|现款${END}|[付给]的[钱款]${END}|扫码[付支收]*[付款]*[了过]*${END}|当面[点结付]清了?${END}|(?:现在|马上|当场)就?[付给结][清钱]?${END}`,
    { kind: 'reckoned', control: 'payInFull' },
  ),
  // "钱没带够，先付两百", and "发票另开"
  money('(?:钱|现金)(?:没带够|没带那么多|不够)了?[，,](?=.*[付给收])', FILLER),
  money(`(?:发票|开票)(?:另[开算]|后补|不[用要]开?|${LATER}[开补给寄])了?${END}`, ENOUGH),
  // "不赊了，她当场付清"
  money('不[赊欠]账?了?[，,]', FILLER),
  // "货款没付", and "先不收钱"
  money(
    `(?:${MONEY})?${BETWEEN}(?:还|暂时|一分钱?)*(?:没有?[付给结转]|(?<=${MONEY}(?:还|都)*)没有?收到?|未[付结]|不[付给]|(?<=先|暂时|今天)不[收结])(?:${MONEY}|呢)?${END}`,
    { kind: 'onCredit' },
  ),
  // "订金一千，收到了", "两百七现金收到了", and "支付宝已到账"
  money(`(?<=${SETTLED}${AMOUNT}[，,])${BETWEEN}[付给收转汇交]${AWAY}?了${END}`, ENOUGH),
  // "一百四，收了"
  money(`(?<=(?<!${SETTLED})${AMOUNT}[，,])${BETWEEN}[付给收转汇交]${AWAY}?了${END}`, {
    kind: 'reckoned',
    control: 'payInFull',
  }),
  money(`(?<=${AMOUNT}${METHOD}?)${BETWEEN}[付给收转汇交]${AWAY}?了${END}`, PAID),
  money(
    `(?<=${METHOD})${BETWEEN}(?:[付给收转扫刷打汇]?${AWAY}|[付给收转扫刷打汇][清齐完好足]?)[了的]?${END}`,
    FILLER,
  ),
  // "付款：微信", and "客人自己扫的码"
  money(`(?:付款|收款|支付)(?:方式)?[：:是用]*(?=${METHOD})`, FILLER),
  money(`(?:自己)?扫[的了]?码[付的了]*${END}`, ENOUGH),
  money(`(?:扫了?|已?到账了?)(?=${AMOUNT})`, PAID),
  // "到货付尾款"
  money(`(?:[提取到]货时?|来拿时?)再?[付给结补][清齐]?(?:尾款|余款)${END}`, {
    kind: 'onCredit',
    isRest: true,
  }),
  // "等发票来了再付", "提货再补齐", and "款下周三到"
  money(
    `(?:等.{1,8}|[提取到]货时?|来拿时?)再[来]?[付给结补][清齐]?${END}|${MONEY}${LATER}[一二三四五六日]?(?:再|才)?(?:到账?|来)${END}`,
    { kind: 'onCredit', isRest: true },
  ),
  // "钱她下礼拜送来", and "账月底再结"
  money(
    `(?![余尾])${MONEY}${BETWEEN}${LATER}(?:${NUMBER}号)?(?:再|才|来)*[付给结补还清转打送交]+[来上过]*${END}`,
    { kind: 'onCredit' },
  ),
  // "货款一千四已转"
  money(`(?<=${AMOUNT})已经?[付给收转汇交结]${END}`, PAID),
  // "打了一千过去"
  money(`(?<=[付给收转汇交打]了?${AMOUNT})(?:${AWAY}|给${PERSON})+了?${END}`, FILLER),
  // "收四百二，差的算了", "付了一百五，剩二十九不用她给了" and "转来三百，九块不要了"
  money(
    `(?:(?<=${SETTLED}${AMOUNT}.*)${OTHER_GOODS}${LEFT}(?:${AMOUNT})?|(?<=${SETTLED}${AMOUNT}[，,])那?${NUMBER}(?:块钱?|元))(?:就|都|也|给|${PERSON})*(?:[算免抹]了|不[要收]了?|不用${PERSON}?[补给付]了?)${END}`,
    { kind: 'reckoned', control: 'payInFull' },
  ),
  // "微信付一百，剩下现金"
  money(`${LEFT}(?:就|用|付|给|都|再)*(?=${METHOD}[付给收]?了?${END})`, {
    kind: 'reckoned',
    control: 'payInFull',
  }),
  // "她扫了支付宝", and "刷的卡"
  money(`(?:[扫刷转付收给]了?的?|走)(?=${METHOD}(?:${AMOUNT})?${END})`, FILLER),
  money(`刷(?:的|了|${PERSON})*(?:信用|银行)?卡`, { kind: 'method', method: 'other' }),
  money(`付一?部分[，,]?(?=${AMOUNT})`, PAID),
  // "三百现金，找她零钱"
  money(`找(?:了|给|回|${PERSON})*(?:零钱?|钱)了?${END}`, ENOUGH),
  // "抵货款，不收现金"
  money(`不[收付要拿给](?:现金?|现钱|现款)${END}`, ENOUGH),
  // "付现五百"
  money(`现(?=${AMOUNT})`, { kind: 'method', method: 'cash' }),
  money(`一半(?=${METHOD})`, FILLER),
  // "零头去了，三百一"
  money(`${ODD_CHANGE}[，,](?:[总一]共|合计|总价|共|就)*[算收]?(?=${AMOUNT}${END})`, {
    kind: 'total',
  }),
  // "零头不要", and "几毛钱零头抹了"
  money(`${ODD_CHANGE}${END}`, { kind: 'reckoned', control: 'roundOff' }),
]

/**
 * A time alone is enough, because the verb behind LATER may be missing: "三百下回" owes three hundred.
 * Keep the groups here non-capturing: readDebts takes its sums by position, and one more group
 * would shift the second of them.
 */
const OWING = `(?:先|都|就|也|全|再|还|给?${PERSON})*(?:没有?[付给结]|[欠挂赊记]着|欠|[挂记赊抵]账上?|[记挂]在?${PERSON}?的?(?:账上|名下|头上)|记[上着]|月结|到付|[到提]货时?再?[付给结补]清?|${LATER}(?:${NUMBER}号)?(?:再|来)*[付给结补还清]?)`
/**
 * Stands in patterns and is also compared with the matched text in yuanOf, so it has to stay plain
 * text without any pattern signs.
 */
const HALF = '一半'

/** "余下四十九下次给", "打个欠条", "账上记着吧", "还欠五十", and "付一半欠一半" */
function readDebts(page: Page): readonly WordReader<ScreenWord>[] {
  // With 250 to pay this is 125, which is how "付了一半，一百二十五" is known to say the same twice. It
  // isn't rounded here.
  const half = readPayable(page) / 2
  // Needed only to choose the verbs below. With 100 of 250 paid, "补" counts as paying more; once
  // all 250 are paid, it no longer does.
  const paid = readControl('/paidAmount', page)
  // "又补了五十"; before anything is paid, goods may be meant.
  const paying = paid > 0 && paid < readPayable(page) ? '[付给收转交汇补]' : '[付给收转交汇]'
  // "一半" has no amount of its own and is taken from what the page has to pay; other sums are read
  // as they were said.
  const yuanOf = (said: string | undefined) => (said === HALF ? half : readYuan(said))
  // Exactly one capturing group of its own. The first pattern below uses it twice, in branches
  // that exclude each other, so at most one of groups 1 and 2 is filled.
  const sum = `(${AMOUNT}|${HALF})`
  return [
    readPattern(
      new RegExp(
        `(?:(?:${LEFT}|另外?(?=${HALF})|(?<=${HALF}[，,])(?=${HALF}))${sum}?${OWING}|${MONEY}?(?:先|都|还|就|全部?)*(?:[欠挂记]着|欠款|[打写]了?[张个]?欠条|账上[记挂]着?|月结|货到付款?|到付|[记挂算]在?${PERSON}?的?(?:账上|头上))吧?|(?:还|就|再)*(?:欠着?|差)${PERSON}?${sum}(?:没[给付结])?)${END}`,
      ),
      KNOWN - 1,
      ({ 0: said, 1: rest, 2: debt }) => {
        // The groups hold only the sum, so how the debt was put has to be read from the start of
        // the whole match: "还欠五十" and "余下四十九下次给" leave a rest, while "打个欠条" puts the whole on
        // credit.
        const isRest = new RegExp(`^(?:${LEFT}|另|${HALF}|还|就|再|欠|差)`).test(said)
        // In "余下四十九下次给" the sum is group 1, in "欠一半" it is group 2; with 250 to pay, the latter
        // owes 125. "打个欠条" fills neither.
        return { kind: 'onCredit', isRest, owed: yuanOf(rest ?? debt) }
      },
    ),
    // "付了一千，一百欠着", "先给八百，三百下回" and "先付五百，到货再付一千"
    readPattern(
      new RegExp(
        `(?<=[付给收转交汇打]了?[^，,]*${AMOUNT}[^，,]*[，,])(?:还有|那)?(?:(${AMOUNT})${OWING}|(?:${LATER}|到货)(?:再|才)*[付给结还转]清?(${AMOUNT}))${END}`,
      ),
      KNOWN - 1,
      ({ 1: rest, 2: later }) => ({
        kind: 'onCredit',
        isRest: true,
        owed: readYuan(rest ?? later),
      }),
    ),
    // "五百六付了三百", and "八十九抹掉九块": what it comes to is no news.
    readPattern(
      new RegExp(
        `(?<=^|[，,])(${AMOUNT})(?=(?:先|今天|再|就|只|已经?)*(?:[付给收转汇交打抹减让]|便宜)[了掉]*${AMOUNT}|(?:的?货?款|的?钱)?(?:先|都|全)*[欠挂赊][着账])`,
      ),
      KNOWN - 1,
      ([, said]) => (readYuan(said) === readPayable(page) ? FILLER : undefined),
    ),
    // "王娟记账，一百五十九"
    readPattern(
      new RegExp(`(?<=[欠挂赊记][着账]了?[，,])(${AMOUNT})${END}`),
      KNOWN - 1,
      ([, said]) => (readYuan(said) === readPayable(page) ? FILLER : undefined),
    ),
    // "付了一半，一百二十五"
    readPattern(
      new RegExp(`(?<=[付给收转交]了?)一半[，,](?:就?是)?(?=(${AMOUNT})(?:$|[，,]))`),
      KNOWN - 2,
      ([, said]) => (readYuan(said) === half ? FILLER : undefined),
    ),
    // "付一半", and "先付七成"
    readPattern(
      new RegExp(`(?<=[付给收了结转交])(?:一半|(${NUMBER})成(?!交)|百分之(${NUMBER}))`),
      KNOWN - 2,
      ({ input, 1: tenths, 2: percent }) => {
        // "三条五百，先给一半": of what it comes to only now
        if (new RegExp(`${AMOUNT}(?!成)`).test(input.replace(/一半|\d{5}/g, ''))) return undefined
        // "七成" gives 7 / 10 = 0.7 and "百分之三十" gives 30 / 100 = 0.3. A plain "一半" fills neither
        // group and falls back on 50 percent. Tenths that can't be read become 0, which ends as a
        // question below.
        const share = tenths ? (readNumber(tenths) ?? 0) / 10 : (readNumber(percent) ?? 50) / 100
        // Twice the half is the whole again. It is rounded to two decimals: 70 percent of 250 is
        // 175, and of 33.33 it is 23.33 instead of 23.331.
        const value = Math.round(2 * half * share * 100) / 100
        // Where nothing is to be paid, a share comes to 0; that is asked about and not entered as
        // a payment of nothing.
        return value > 0 ? { kind: 'yuan', value } : { kind: 'question' }
      },
    ),
    // "那五十九也给了"
    readPattern(
      new RegExp(`(?<=${AMOUNT}${METHOD}?)也(?:都|已经?)*[付给收转汇交]${AWAY}?了${END}`),
      KNOWN - 2,
      () => ({ ...PAID, isMore: true }),
    ),
    money(`(?:又|再|后来)[又再]?${paying}(?:了|${AWAY}|${PERSON})*(?=${AMOUNT})`, {
      ...PAID,
      isMore: true,
    }),
  ]
}

/** "记李思琪账上": nobody has paid yet. "名下" says only whose it is. */
function readAccounts(page: Page): readonly WordReader<ScreenWord>[] {
  // Says whose name is expected between "记" and "账上". The readers for "客户填" and "供应商填" name the
  // side themselves and don't depend on the page.
  const whom = isPurchase(page) ? 'supplier' : 'customer'
  // In "记李思琪账上", "记" becomes the cue if two to eight characters stand before one of these words,
  // and "账上" itself then puts it on credit. The credit reader below spells out its own list
  // without "名下", so a new word for an account has to be added in both places. In "剩一百五记孙敏账上" that
  // reader also looks back for the sum and owes 150 as the rest.
  const account = '(?:的?账上|的?账户上?|头上|名下)'
  return [
    money(`[记挂算]在?(?=[^，。,；;]{2,8}${account})`, { kind: 'cue', whom }),
    // "付了三百，剩一百五记孙敏账上"
    money(`${LEFT}${AMOUNT}(?=[记挂算]在?[^，。,；;\\d]{2,5}${account}${END})`, FILLER),
    readPattern(
      new RegExp(
        `(?<=(?:${LEFT}(${AMOUNT})[记挂算]在?[^，。,；;\\d]{2,5})?)(?:的?账上|的?账户上?|头上)${END}`,
      ),
      KNOWN - 1,
      ([, owed]) => ({ kind: 'onCredit', ...(owed && { isRest: true, owed: readYuan(owed) }) }),
    ),
    money(`名下|的[账单]${END}`, FILLER),
    // "供应商填顺达制衣"
    money('(?:客户|顾客)(?:栏|名)?(?:就?是|填|写|选择?|[叫改换]成?为?)', {
      kind: 'cue',
      whom: 'customer',
    }),
    money('(?:供应商|厂家|供货商)(?:栏|名)?(?:就?是|填|写|选择?|[叫改换]成?为?)', {
      kind: 'cue',
      whom: 'supplier',
    }),
  ]
}
