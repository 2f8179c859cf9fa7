/**
 * partner = ["改成"] ["给" | verb] name [verb]
 * setting = ["一共" | "全部"] ("欠着" | ["再"] { method | field | button | money | "各" })
 */

import type { Cursor } from '../cursor'
import { findControl, type Screen } from '../plan/screen'
import { dueAfter } from '../plan/written'
import type { Heard, Spoken, Wish } from '../wishes'
import { isPaid, isPayment, readMoney } from './amounts'

export function readPartner(c: Cursor): Wish | undefined {
  // "都送到分店"; of money it matters whether it is for all.
  if (!c.screen.isPriced) c.take('all') ?? c.take('total')
  const skipVerb = () => c.take('is') ?? c.takeDeed('set', 'swap', 'add')
  // "这条是王霞的"
  c.take('this')
  skipVerb()
  const cue = c.take('cue')
  const partner = c.take('partner')
  // "从恒丰服装进的26020", "恒丰服装到货，26020…", "陈佳怡要赊账"
  c.attempt(() => c.take('role') && c.next?.kind === 'goods')
  c.attempt(() => (skipVerb() ?? c.take('cue')) && (c.isAtEnd || c.next?.kind === 'credit'))
  // Who goes "去东街要两件" brings them back.
  return cue?.text === '去' && c.next?.kind === 'deed' ? undefined : partner
}

/** "微信", "收三百", "再付五十", "差价微信收", "一共三百" and "全部记账" */
export function readSetting(c: Cursor, screen: Screen): Wish[] | undefined {
  const from = c.next?.from ?? 0
  const paid = findControl(screen, '/paidAmount')
  // "剩下的欠着", "剩下850欠着", "九块下次给"; "退一百，剩下的记着" is asked about.
  const readRest = () => {
    const rest = c.take('rest')
    const owed = readMoney(c)
    return (rest ?? owed) && c.next?.kind === 'credit' && { owed: owed?.value }
  }
  const isExchange = findControl(screen, '/refunded') !== undefined
  const isRest = isExchange ? undefined : c.attempt(readRest)
  // "剩下的微信", "尾款付了"
  const isPaying = (next?: Spoken) =>
    next?.kind === 'control' && /payInFull|paymentMethod/.test(next.button ?? '')
  const isAllLeft = c.attempt(() => c.take('rest') && isPaying(c.next))
  const sum = c.take('total')
  const all = c.take('all')
  if (c.take('credit')) {
    // "欠一百" is all but a hundred.
    const { value: owed = isRest?.owed ?? 0 } = (isExchange ? undefined : readMoney(c)) ?? {}
    return paid && [{ kind: 'value', from, targetRef: paid.targetRef, value: 0 - owed }]
  }
  // "多收十块" is a higher price.
  const isMore = c.take('deed', ({ text }) => /^[再又]$/.test(text)) !== undefined
  const parts = readParts(c, sum ? [sum] : [])
  const controls = parts.filter((part) => part.kind === 'control')
  const [money, change] = parts.filter(isAmount)
  const payment = controls.find(isPayment)
  const [method, more] = controls.filter(isMethod)
  const others = controls.filter((each) => !isMethod(each) && !isPayment(each))
  // "差价退她"
  const [other, another] = others.filter(({ field }) => !others[1] || !field?.endsWith('/either'))
  // "全部优惠十块" may be ten for each.
  if (more || another || (all && (other?.field || money))) return undefined
  // "收一百找五十一": who gives change has taken cash.
  const usual = change ? 'cash' : payment?.method
  const meant = usual && findControl(screen, `/paymentMethod/${usual}`)?.targetRef
  const tap = (targetRef?: string): Wish[] => (targetRef ? [{ kind: 'tap', from, targetRef }] : [])
  const taps = tap(method?.button ?? meant)
  // "把钱退给她就行"
  const isEnough = c.take('enough') !== undefined
  if (!money) {
    const left = isAllLeft ? findControl(screen, '/payInFull')?.targetRef : undefined
    const button = other?.button ?? payment?.button ?? left
    if (button) return [...taps, ...tap(button)]
    // "补差价", "微信收": how much, the goods say.
    return (other ? other.field?.includes('/difference') : method) ? taps : undefined
  }
  const paying = controls.flatMap((each) => (isPayment(each) ? each.text : [])).join('')
  // "给三百就行": no more is due, and "先给三百就行" is a part.
  const isPart = /^[先今现]|[定订]金/.test(paying)
  const isOfAll = isEnough || (sum && (!payment || /^实?收|^转|^给(?!了)/.test(paying)))
  const isTotal = !other && !isPart && isOfAll
  const total = findControl(screen, '/total') ?? findControl(screen, '/collected')
  const given = isExchange && /^给[她他]/.test(paying) && findControl(screen, '/refunded')
  const targetRef = isTotal ? total?.targetRef : other ? other.field : (given || paid)?.targetRef
  const isEach = parts.some(({ kind }) => kind === 'each')
  const value = money.value + (change?.value ?? 0)
  // "各优惠五块" is no discount of the document.
  if (!targetRef || value < 0 || (isEach && !screen.isForm)) return undefined
  const by = isTotal || other || isMore || isPart ? undefined : (payment ?? method)
  const isExact = change !== undefined || !/^(?:[收转]|给[她他们]*$)/.test(paying)
  const received = by && { ...by, isExact }
  // "一共收一百五" says that it is paid, too; behind "先付五十" the rest stays owed.
  const isOwed = paid?.value && Number(paid.value) < dueAfter([], screen)
  const isPaid = isTotal && !isOwed && paying.startsWith('收')
  const settled = isPaid ? tap(findControl(screen, '/payInFull')?.targetRef) : []
  return [...taps, { kind: 'value', from, targetRef, value, isMore, isEach, received }, ...settled]
}

/** "四十块微信收了", "就退一百五": an amount alone is what is left between the goods of an exchange. */
export function readDue(c: Cursor, screen: Screen): Wish | undefined {
  const from = c.next?.from ?? 0
  // "换26045杏色L，找她四十"
  const isGiven = c.next?.kind === 'yuan' && c.next.value < 0
  const side = isGiven ? '/refunded' : '/either'
  const targetRef = (c.isAtClause || isGiven) && findControl(screen, side)?.targetRef
  // "这件是四十五卖的"
  c.take('this') && c.take('is')
  c.takeDeed('set')
  c.takeDeed('back')
  const money = c.take('yuan') ?? c.take('number', (word) => !c.isSize(word))
  c.take('enough')
  const isWhole = c.isAtEnd || c.next?.kind === 'control'
  if (!money || !isWhole || !targetRef) return undefined
  return { kind: 'value', from, targetRef, value: Math.abs(money.value) }
}

type Control = Spoken<'control'>
type SettingWord = Spoken<'control' | 'each' | 'total' | 'yuan' | 'number'>

/** "收现金三百", "先付两百定金", "库存各五件", in any order. What joins them says nothing: "从微信退". */
function readParts(c: Cursor, said: readonly SettingWord[]): readonly SettingWord[] {
  const last = said.filter((part) => part.kind === 'control').at(-1)
  const isCounted = said.some(isAmount)
  const readJoint = () => c.take('is') ?? c.takeDeed('set', 'swap', 'back', 'out') ?? c.take('cue')
  const part = c.attempt((): SettingWord | undefined => {
    readJoint()
    if (said[0]?.kind === 'total') c.take('role', ({ role }) => role === 'price')
    // "零头抹掉收310": a button says all by itself, and what follows an amount is another's.
    const isOpen = !last || last.field !== undefined || isMethod(last)
    const isLate = (control: Control) =>
      (c.screen.isForm && !last) || isMethod(control) || /[定订]金|[补退转]|了$/.test(control.text)
    const readSum = () => {
      const stock = last?.field === 'form/openingStock' && c.take('count')
      return stock ? ({ ...stock, kind: 'number', value: stock.quantity } as const) : readMoney(c)
    }
    // "两百现金", "79付了", "六十八进的"
    const readFirst = () => {
      const money = readMoney(c)
      const isSaid = isMethod(c.next) || (c.screen.isForm && c.next?.kind === 'control')
      return (isSaid || isPaid(c)) && money
    }
    return (
      c.take('control', (next) => isOpen && (!isCounted || isLate(next))) ??
      c.take('each') ??
      c.take('yuan', ({ value }) => value < 0) ??
      (isCounted ? undefined : said.length > 0 ? readSum() : c.attempt(readFirst))
    )
  })
  if (part) return readParts(c, [...said, part])
  // "现金给", "现金退"
  if (last) c.attempt(() => readJoint() && c.isAtEnd)
  return said
}

const isAmount = (part: SettingWord) => part.kind === 'yuan' || part.kind === 'number'

export function isMethod(word?: Heard): boolean {
  return word?.kind === 'control' && word.button?.includes('/paymentMethod/') === true
}
