/**
 * partner = ["都"] ["改成"] ["给" | verb] name [verb]
 * setting = ["剩下"] "欠着" | { method | field | button } [money]
 * total   = "一共" ["收"] ["算"] ["是" | "改成"] money
 */

import type { Cursor } from '../cursor'
import { isCounted, type Wish } from '../wishes'
import type { Spoken } from '../word'
import { readMoney } from './amounts'

export function readPartner(c: Cursor, before: readonly Wish[]): Wish | undefined {
  const isOpen = before.some((wish) => wish.kind === 'goods' && !isCounted(wish))
  // "白色的都调到东街": how many that are, the books say.
  if (c.take('all') && isOpen) return undefined
  if (!c.take('is')) c.takeDeed('set', 'swap')
  const cue = c.take('cue')
  if (!cue) c.takeDeed('add')
  const partner = c.take('partner')
  // "恒丰服装到货，26020…", "从恒丰服装进的26020"
  if (partner)
    c.attempt(() => (c.take('role') ? c.next?.kind === 'goods' : c.takeDeed('add') && c.isAtEnd))
  // Who goes "去东街要两件" brings them back.
  return cue?.text === '去' && c.next?.kind === 'deed' ? undefined : partner
}

/** "备注周五来取" */
export function readText(c: Cursor): Wish | undefined {
  const text = c.take('text')
  return text && { ...text, kind: 'value' }
}

/** Where it follows no goods. */
export function readTotal(c: Cursor, total?: string): Wish | undefined {
  const { isAtClause } = c
  const said = c.take('total')
  c.take('control', ({ text }) => RECEIVED.test(text))
  c.take('cue', isGiving)
  c.take('role', ({ role }) => role === 'price')
  if (!c.take('is')) c.takeDeed('set')
  const money = said && isAtClause ? readMoney(c) : undefined
  return said && money && total
    ? { kind: 'value', from: said.from, targetRef: total, value: money.value }
    : undefined
}

/** "付五百，剩下的欠着": the payment has said it. */
export function readOwedRest(c: Cursor, before: readonly Wish[]): Wish | undefined {
  const from = c.next?.from ?? 0
  const isPaid = before.some((wish) => wish.kind === 'value' && typeof wish.value === 'number')
  return isPaid && c.take('rest') && c.take('credit') ? { kind: 'owed', from } : undefined
}

/** "微信", "收三百", "微信收三百", "收现金三百", "退现金", "差价微信收" and "欠着" */
export function readSetting(c: Cursor, paidAmount?: string): readonly Wish[] | undefined {
  const from = c.next?.from ?? 0
  if (c.take('credit')) {
    // "没付钱，先欠着"
    c.attempt(() => c.take('pause') && c.take('credit'))
    return paidAmount ? [{ kind: 'value', from, targetRef: paidAmount, value: 0 }] : undefined
  }
  // "再抹个零", "改付微信", "改成退现金"
  c.take('deed', ({ text }) => /^(?:再|改成?)$/.test(text))
  const isEachAhead = c.take('each') !== undefined
  const controls = readControls(c)
  const isOfPayment = ({ field }: Control) => field !== undefined && field === paidAmount
  const [method, more] = controls.filter(isMethod)
  const payment = controls.find(isOfPayment)
  const [other, another] = controls.filter((each) => !isMethod(each) && !isOfPayment(each))
  if (controls.length === 0 || more || another) return undefined
  // "现金给", "现金退"
  if (method) c.attempt(() => (c.takeDeed('back') ?? c.take('cue', isGiving)) && c.isAtEnd)
  c.take('is')
  const money = readMoney(c)
  // "先付两百定金"
  if (money && payment) c.take('control', isOfPayment)
  // "库存各五件"
  const isEach = c.take('each') !== undefined || isEachAhead
  const isStock = other?.field === 'form/openingStock'
  const value = money?.value ?? (isStock ? c.take('count')?.quantity : undefined)
  // "各便宜五块" is no 便宜 of the document, and "抹零一百九" takes less than ten off.
  const isOdd = other?.button !== undefined && (money?.value ?? 0) >= 10
  if (money && (isEach || isOdd)) return undefined
  const taps = method?.button ? [tap(method.button, from)] : []
  if (value === undefined) {
    const button = (other ?? payment)?.button
    if (button) return [...taps, tap(button, from)]
    // "补差价", "微信收": how much, the goods say.
    const isClear = other ? other.field?.includes('/difference') : method
    return isClear ? taps : undefined
  }
  const targetRef = other ? other.field : paidAmount
  const word = !other && payment && RECEIVED.test(payment.text) ? payment : undefined
  const received = word && money && { word, money }
  return targetRef
    ? [...taps, { kind: 'value', from, targetRef, value, isEach, received }]
    : undefined
}

const isGiving = ({ text }: Spoken) => text === '给'

/** What comes in may be all that is asked for; 先收 is a part. */
const RECEIVED = /^实?收/

function tap(targetRef: string, from: number): Wish {
  return { kind: 'tap', from, targetRef }
}

type Control = Spoken<'control'>

function readControls(c: Cursor): readonly Control[] {
  const control = readMethod(c) ?? c.take('control')
  if (!control) return []
  // "零头抹掉收310": a button says all by itself.
  const isWhole = !control.field && !isMethod(control)
  return isWhole ? [control] : [control, ...readControls(c)]
}

/** "微信", "改成微信", "从微信退" and "退现金": which way the money goes, the goods say. */
function readMethod(c: Cursor): Control | undefined {
  return c.attempt(() => {
    if (!c.takeDeed('set', 'swap', 'back')) c.take('cue', ({ text }) => text === '从')
    return c.take('control', isMethod)
  })
}

function isMethod(control: Control): boolean {
  return control.button?.includes('/paymentMethod/') === true
}
