/**
 * partner = ["改成"] ["给" | verb] name [verb]
 * owed = ["就"] [verb] [name] ["剩下的"] [money] ["一共" | "全部"] "欠着" [money]
 * setting = ["剩下的"] ["一共" | "全部"] ["再"] { method | field | button | money | "各" }
 */

import type { Cursor } from '../cursor'
import { findControl, hasWord, type Screen, textOf } from '../plan/screen'
import { dueAfter } from '../plan/written'
import type { Heard, Spoken, Wish } from '../wishes'
import { ALL_PAID, isFirstPart, isMethod, isPaid, isPayment, readMoney } from './amounts'

export function readPartner(c: Cursor): Wish | undefined {
  // "都退给丽都时装", "一共送到分店"; of money it matters what all comes to.
  c.take('all') ?? (c.screen.isPriced ? undefined : c.take('total'))
  const skipVerb = () => c.take('is') ?? c.takeDeed('set', 'swap', 'add')
  skipVerb()
  const cue = c.take('cue')
  const partner = c.take('partner')
  // "从恒丰服装进的", "从恒丰服装进的26020", "恒丰服装到货，26020…"
  c.attempt(() => c.take('role') && (c.isAtEnd || c.next?.kind === 'goods'))
  c.attempt(() => (skipVerb() ?? c.take('cue')) && c.isAtEnd)
  // Who goes "去东街要两件" brings them back, and "东街给我们两件" and "东街调两件给我们" come from there.
  const isGiven = !c.screen.isPriced && /^给我|给我们?$/.test(textOf(c.screen, partner?.to))
  const isBack = cue ? cue.text === '去' && c.next?.kind === 'deed' : isGiven
  return isBack ? undefined : partner
}

/** "剩下的欠着", "剩下850欠着", "九块下次给", "全部记账" and "欠一百", which is all but a hundred */
export function readOwed(c: Cursor): readonly Wish[] | undefined {
  // "就退到李丽账上": `from` begins behind it, for 就 takes back nothing that was paid.
  c.take('is') ?? c.takeDeed('set')
  c.takeDeed('add', 'back') ?? c.take('cue')
  const named = [c.take('partner') ?? []].flat()
  const from = c.next?.from ?? 0
  const paid = findControl(c.screen, '/paidAmount')
  const isReturn = c.screen.screenId === 'purchaseReturn'
  const readSum = () => (isReturn ? undefined : readMoney(c))
  if (!isReturn) c.take('rest')
  const ahead = readSum()
  c.take('total')
  c.take('all')
  const credit = c.take('credit')
  if (!credit) return undefined
  // "欠恒丰两百"
  if (credit.text.endsWith('欠')) named.push(...[c.take('partner') ?? []].flat())
  c.take('enough')
  // What goes back to a supplier is taken off what the shop owes anyway.
  if (!paid) return named
  // "挂账120" names a price, and "欠着38" may.
  const behind = /^[^抵冲扣]+账$/.test(credit.text) ? undefined : readSum()
  if (behind && /^[欠赊]着$/.test(credit.text)) return undefined
  const { value = 0 } = behind ?? ahead ?? {}
  return [...named, { kind: 'value', from, targetRef: paid.targetRef, value: 0 - value }]
}

/** "微信", "收三百", "再付五十", "差价微信收" and "一共三百" */
export function readSetting(c: Cursor): readonly Wish[] | undefined {
  const { screen } = c
  const from = c.next?.from ?? 0
  const refOf = (end: string) => findControl(screen, end)?.targetRef
  const tap = (targetRef?: string): Wish[] => (targetRef ? [{ kind: 'tap', from, targetRef }] : [])
  // "剩下的微信", "尾款全付了", "剩下的退了"
  c.attempt(() => {
    const rest = c.take('rest')
    c.take('all')
    const isPaying = isMethod(c.next) || isPayment(c.next)
    return rest && (isPaying || (c.takeDeed('back') && c.isAtEnd))
  })
  const sum = c.take('total')
  const all = c.take('all')
  // "多收十块" is a higher price.
  const isMore = takeMore(c)
  const parts = readParts(c, sum ? [sum] : [])
  const controls = parts.filter(isControl)
  const [money, change] = parts.filter(isAmount)
  const payment = controls.find(isPayment)
  const [method, more] = controls.filter(isMethod)
  const others = controls.filter((each) => !isMethod(each) && !isPayment(each))
  // "差价退她"
  const [other, another] = others.filter(({ field }) => !others[1] || !field?.endsWith('/either'))
  // "全部优惠十块" may be ten for each.
  if (more || another || (all && (other?.field || money))) return undefined
  // "收一百找五十一": who gives change has taken cash.
  const usual = change ? 'cash' : controls.find((control) => control.method)?.method
  const taps = tap(method?.button ?? (usual && refOf(`/paymentMethod/${usual}`)))
  // "把钱退给她就行"
  const isEnough = c.take('enough') !== undefined
  const isDifference = other?.field?.includes('/difference') === true
  if (!money) {
    // "差价补了", "钱退了": unless it is owed, that money goes over the counter.
    const isRest = c.since(from).some(({ kind }) => kind === 'rest')
    const isPaid = isRest || (isDifference && !hasWord(screen, 'credit'))
    const button = other?.button ?? payment?.button ?? (isPaid ? refOf('/payInFull') : undefined)
    return button || isDifference || (method && !other) ? [...taps, ...tap(button)] : undefined
  }
  // "收了", "给她", and the 退 of "现金退一百"
  const isWay = (word: Spoken) => isPayment(word) || (word.kind === 'deed' && word.deed === 'back')
  const ways = c.since(from).filter(isWay)
  const paying = ways.map(({ text }) => text).join('')
  // "给三百就行": no more is due, "先给三百就行" is a part, and "一共收了三百" what is there by now.
  const isPart = /^[先今现上]|[定订押]金/.test(paying)
  const isOfAll = isEnough || (sum && (!payment || /^(?:实?收|转|给)(?!了)/.test(paying)))
  const isTotal = !other && !isPart && !isMore && isOfAll
  const isPaidPart = (!other || isDifference) && (isMore || isInPart(screen))
  const refunded = /^给[她他]|退/.test(paying) && !isPaidPart ? refOf('/refunded') : undefined
  const paid = refunded ?? refOf('/paidAmount')
  const total = refOf('/total') ?? refunded ?? refOf('/collected')
  const targetRef = isTotal ? total : other && !isPaidPart ? other.field : paid
  const isEach = parts.some(({ kind }) => kind === 'each')
  const value = money.value + (change?.value ?? 0)
  // "各优惠五块" is no discount of the document.
  if (!targetRef || value < 0 || (isEach && !screen.isForm)) return undefined
  const by = isTotal || other || isMore || isPart ? undefined : (payment ?? method)
  // "160微信" may be all, too.
  const isExact = change !== undefined || !/^(?:[收转]|给[她他们]*$|$)/.test(paying)
  const received = by && { ...by, isExact, ...(!payment && { from, to: from }) }
  // "260付清了" is "付了260，付清了", and so is "再付60就行了".
  const isAll = isEnough || ALL_PAID.test(paying)
  // "一共收一百五" says that it is paid, too; behind "先付五十" the rest stays owed.
  const isTotalPaid = /^收|了/.test(paying) && !isPartPaid(screen)
  const isSettled = isTotal ? isTotalPaid : !other && !isPart && isAll
  const settled = isSettled ? tap(refOf('/payInFull')) : []
  return [...taps, { kind: 'value', from, targetRef, value, isMore, isEach, received }, ...settled]
}

/** "四十块微信收了", "就退一百五": an amount alone is what is left between the goods of an exchange. */
export function readDue(c: Cursor): Wish | undefined {
  const from = c.next?.from ?? 0
  // "换26045杏色L，找她四十"
  const isGiven = c.next?.kind === 'yuan' && c.next.value < 0
  const due = findControl(c.screen, isGiven ? '/refunded' : '/either')
  const isPart = isInPart(c.screen)
  const field = due && isPart ? findControl(c.screen, '/paidAmount') : due
  c.takeDeed('set')
  const isMore = takeMore(c)
  const isBack = c.takeDeed('back') !== undefined
  const money = c.take('yuan') ?? c.take('number', (word) => !c.isSize(word))
  c.take('enough')
  // "50付了", after a hundred
  const isWhole = c.isAtEnd || /rest|control/.test(c.next?.kind ?? '')
  // "先退50", and then "又退了19"
  const isClear = !isMore || (isBack && isPart)
  if (!money || !isWhole || isPaid(c) || !isClear || !field) return undefined
  return { kind: 'value', from, targetRef: field.targetRef, value: Math.abs(money.value), isMore }
}

const IN_PART = /先 (?:deed|control)|credit (?:yuan|number)|rest (?:(?:yuan|number) )?credit/
/** "先退50", "补100，欠50" and "退了100，剩下的抵账", and not "补20，先欠着" */
export function isInPart(screen: Screen): boolean {
  const tell = ({ kind, text }: Heard) => (text.startsWith('先') ? `先 ${kind}` : kind)
  const said = screen.words.map(tell).join(' ').replaceAll('particle ', '')
  return IN_PART.test(said) || isPartPaid(screen)
}

function isPartPaid(screen: Screen): boolean {
  const paid = Number(findControl(screen, '/paidAmount')?.value)
  return paid > 0 && paid < Math.abs(dueAfter([], screen))
}

/** "再付五十", "又退了十九" */
function takeMore(c: Cursor): boolean {
  return c.take('deed', ({ text }) => /^[再又]$/.test(text)) !== undefined
}

type SettingWord = Spoken<'control' | 'each' | 'total' | 'yuan' | 'number'>

/** "收现金三百", "先付两百定金", "库存各五件", in any order */
function readParts(c: Cursor, said: readonly SettingWord[]): readonly SettingWord[] {
  const part = c.attempt(() => readPart(c, said))
  if (part) return readParts(c, [...said, part])
  // "现金给", "现金退"
  if (said.some(isControl)) c.attempt(() => (readJoint(c) ?? c.take('rest')) && c.isAtEnd)
  return said
}

/** What joins them says nothing: "从微信退". */
const readJoint = (c: Cursor) => c.takeDeed('set', 'swap', 'back', 'out') ?? c.take('cue')

function readPart(c: Cursor, said: readonly SettingWord[]): SettingWord | undefined {
  const last = said.filter(isControl).at(-1)
  const isCounted = said.some(isAmount)
  // "还是退现金"
  c.take('is')
  // "付了尾款139"
  if (last && !isCounted) c.take('rest')
  readJoint(c)
  if (said[0]?.kind === 'total') c.take('role', ({ role }) => role === 'price')
  // "零头抹掉收310", "抹零收310": a button says all by itself, and what follows an amount is another's.
  const isButton = last && (!last.field || last.button?.endsWith('/roundOff'))
  const isOpen = !isButton || isMethod(last)
  const isLate = (control: Spoken<'control'>) =>
    (c.screen.isForm && !last) ||
    isMethod(control) ||
    /[定订押]金|[补退转]/.test(control.text) ||
    // "一共870支付宝付了", "便宜十块付了50": what was paid is said apart.
    (isPaid(c) && said.every((one) => isAmount(one) || isMethod(one)))
  return (
    c.take('control', (next) => isOpen && (!isCounted || isLate(next))) ??
    c.take('each') ??
    c.take('yuan', ({ value }) => value < 0) ??
    (isCounted ? undefined : said[0] ? readSum(c, last) : c.attempt(() => readFirst(c)))
  )
}

function readSum(c: Cursor, field?: Spoken<'control'>) {
  const stock = field?.field === 'form/openingStock' && c.take('count')
  return stock ? ({ ...stock, kind: 'number', value: stock.quantity } as const) : readMoney(c)
}

/** "两百现金", "79付了", "六十八进的" and "先30", of goods that come in no 30 */
function readFirst(c: Cursor) {
  const isSize = c.next?.kind === 'number' && c.isSize(c.next)
  const isPart = !isSize && isFirstPart(c, c.next)
  const money = readMoney(c)
  const isSaid = isMethod(c.next) || (c.screen.isForm && c.next?.kind === 'control')
  return (isSaid || isPaid(c) || isPart) && money
}

const isControl = (part: SettingWord) => part.kind === 'control'
const isAmount = (part: SettingWord) => part.kind === 'yuan' || part.kind === 'number'
