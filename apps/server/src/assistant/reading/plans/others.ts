/** What a sentence says beside the goods: with whom the document is, how it is paid, and what else stands on it. */

import { SCREEN_TARGETS } from '@corvane/shared/ai'
import { isForm, type Page, showList } from '../page'
import type { Part } from '../parts/parts'
import { type Answer, ask, given, hasTool, invoke, invokeOnList } from './answer'
import { draftOf } from './change'
import { amountOf } from './held'
import { linesOf } from './lines'

type OtherPart = Exclude<Part, { readonly kind: 'goods' | 'save' }>

/** Undefined: this screen has nothing of the kind. */
export function planOther(part: OtherPart, page: Page): Answer | undefined {
  switch (part.kind) {
    case 'partner':
      return choosePartner(part, page)
    case 'shop': {
      const { role, name: identity } = part
      const isKnown = hasTool(page, 'resolveTransferShop')
      return isKnown ? invoke('resolveTransferShop', { role, identity }) : undefined
    }
    case 'method':
      return tap(`/paymentMethod/${part.method}`, page)
    case 'reckoned':
      return tap(`/${part.control}`, page)
    case 'settles': {
      // "再来一件26011，一共八十", where dearer goods stand: nobody takes off so much.
      if (part.what === 'total' && part.yuan < amountOf(linesOf(page)) / 2) {
        // Where the lines amount to 200, a total of 80 is under 100 and gets the question; 100
        // itself would be set.
        return ask(`一共${part.yuan}元包括哪些商品？`)
      }
      // "减两百八", of three hundred: it may be what is left.
      const amount = amountOf(linesOf(page))
      // Of 300, a discount of 280 is over 150 and gets the question, while 150 is set at once.
      // More than 300 can't be what is left to pay, so that isn't asked either.
      if (part.what === 'discount' && part.yuan > amount / 2 && part.yuan <= amount) {
        return ask(`优惠${part.yuan}元，还是收${part.yuan}元？`)
      }
      const control = findControl(SETTLEMENT_FIELDS[part.what], page)
      // A missing control is handed on as undefined, which tells the caller that the screen has no
      // such field.
      return control && { step: { op: 'setValue', targetRef: control.targetRef, value: part.yuan } }
    }
    case 'difference': {
      const control = findControl(`/difference/${part.side}`, page)
      return control && { step: { op: 'setValue', targetRef: control.targetRef, value: part.yuan } }
    }
    case 'field': {
      const { field, value } = part
      // Outside a form the field is itself the reference to set, with no search among the
      // operables. In a form the value travels with the draft's target in one configureProductLine
      // call.
      if (!isForm(page)) return { step: { op: 'setValue', targetRef: field, value } }
      const change = { ...draftOf(page).target, productFields: { [field]: value } }
      return invoke('configureProductLine', change)
    }
    case 'button':
      return { step: { op: 'tap', targetRef: part.targetRef } }
    case 'clear':
      return hasTool(page, 'clearCollection')
        ? invokeOnList(showList(page, part.list), 'clearCollection', {})
        : tap(SCREEN_TARGETS.clearCart, page)
  }
}

const SETTLEMENT_FIELDS = { paid: '/paidAmount', discount: '/discount', total: '/total' } as const

/**
 * The slash that begins each ending matters: "/total" doesn't match a reference that ends in
 * "subtotal". Where several match, the first of the operables wins.
 */
function findControl(targetRef: string, { operables }: Page) {
  return operables.find((each) => each.targetRef.endsWith(targetRef))
}

function tap(targetRef: string, page: Page): Answer | undefined {
  const button = findControl(targetRef, page)
  return button && { step: { op: 'tap', targetRef: button.targetRef } }
}

function choosePartner(
  { name, phone, whom }: Extract<Part, { readonly kind: 'partner' }>,
  page: Page,
): Answer | undefined {
  // On a sales screen, whoever isn't said to be a supplier is taken for the customer, and a phone
  // number without a name will do. The ways below need a name.
  if (hasTool(page, 'resolveSalesCustomer') && whom !== 'supplier') {
    return invoke('resolveSalesCustomer', { ...given('name', name), ...given('phone', phone) })
  }
  if (whom === 'customer' || !name) return undefined
  if (hasTool(page, 'resolvePurchaseReturnSupplier')) {
    return invoke('resolvePurchaseReturnSupplier', { name })
  }
  // A purchase is with whom the user picks.
  return tap(SCREEN_TARGETS.supplier, page)
}

/**
 * The whole reference has to match here, not just its ending as in findControl. Without such a
 * button nothing is tapped, and a text asks the user to save.
 */
export function save(targetRef: string | undefined, { operables }: Page): Answer {
  const button = operables.find((each) => each.targetRef === (targetRef ?? SCREEN_TARGETS.save))
  return button ? { step: { op: 'tap', targetRef: button.targetRef } } : ask('请您自己点保存')
}
