/**
 * partner = ["都"] ["改成"] ["给" | verb] name [verb]
 * setting = ["剩下"] "欠着" | { method | field | button } [money]
 * total   = "一共" ["收"] ["算"] ["是" | "改成"] money
 */

import type { Cursor } from '../cursor'
import type { Wish } from '../wishes'
import type { Spoken } from '../word'
import { readMoney } from './amounts'

export function readPartner(c: Cursor): Wish | undefined {
  c.take('all')
  c.takeDeed('set', 'swap')
  const cue = c.take('cue')
  if (!cue) c.takeDeed('add')
  const partner = c.take('partner')
  // "恒丰服装到货，26020…"
  if (partner) c.attempt(() => c.takeDeed('add') && (c.isAtEnd || undefined))
  // Who goes "去东街要两件" brings them back.
  return cue?.text === '去' && c.next?.kind === 'deed' ? undefined : partner
}

/** "备注周五来取" */
export function readText(c: Cursor): Wish | undefined {
  const text = c.take('text')
  return text && { ...text, kind: 'value' }
}

/** Where it follows no goods. */
export function readTotal(c: Cursor, total: string | undefined): Wish | undefined {
  const { isAtClause } = c
  const said = c.take('total')
  c.take('control', ({ text }) => RECEIVED.test(text))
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
export function readSetting(
  c: Cursor,
  paidAmount: string | undefined,
): readonly Wish[] | undefined {
  const from = c.next?.from ?? 0
  if (c.take('credit')) {
    return paidAmount === undefined
      ? undefined
      : [{ kind: 'value', from, targetRef: paidAmount, value: 0 }]
  }
  const methods: Spoken<'control'>[] = []
  const others: Spoken<'control'>[] = []
  for (;;) {
    const method = readMethod(c)
    const control = method ?? c.take('control')
    if (!control) break
    const controls = method ? methods : others
    controls.push(control)
  }
  const [method, more] = methods
  const isOfPayment = ({ field }: Spoken<'control'>) => field !== undefined && field === paidAmount
  const named = others.filter((control) => !isOfPayment(control))
  const [other = others[0], another] = named
  if ((!method && !other) || more || another) return undefined
  const taps = method?.button ? [tap(method.button, from)] : []
  c.take('is')
  const field = other ? other.field : paidAmount
  const money = readMoney(c)
  // "库存五件"
  const value = money?.value ?? c.take('count')?.quantity
  if (value !== undefined) {
    const received = others.find(({ text }) => RECEIVED.test(text))
    const isReceived = named.length === 0 && received !== undefined
    return field === undefined
      ? undefined
      : [
          ...taps,
          {
            kind: 'value',
            from,
            targetRef: field,
            value,
            ...(isReceived && money && { received: { word: received, money } }),
          },
        ]
  }
  if (!other || (method && /\/(?:paidAmount|difference)/.test(other.field ?? ''))) return taps
  return other.button ? [...taps, tap(other.button, from)] : undefined
}

/** What comes in may be all that is asked for; 先收 is a part. */
const RECEIVED = /^收/

function tap(targetRef: string, from: number): Wish {
  return { kind: 'tap', from, targetRef }
}

/** "微信", "改成微信" and "退现金": which way the money goes, the goods say. */
function readMethod(c: Cursor): Spoken<'control'> | undefined {
  return c.attempt(() => {
    c.takeDeed('set', 'swap', 'back')
    return c.take('control', isMethod)
  })
}

function isMethod(control: Spoken<'control'>): boolean {
  return control.button?.includes('/paymentMethod/') === true
}
