/** What a sentence is said to: a screen, as the device describes it. */

import {
  DRAFT_REF,
  type ScreenAgentCollectionRef,
  type ScreenAgentPageSnapshot,
} from '@corvane/shared/ai'
import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'

export type Page = ScreenAgentPageSnapshot

/** Of one new product: all that is said there is about it. */
export function isForm({ context }: Page): boolean {
  return context.productLines?.some(({ lineRef }) => lineRef === DRAFT_REF) === true
}

/** What is said there replaces what was counted before. */
export function isStocktake(page: Page): boolean {
  return activeList(page) === 'inventoryCheck'
}

export function isExchange({ context }: Page): boolean {
  return 'customerId' in context
}

export function isTransfer({ context }: Page): boolean {
  return 'targetShopId' in context
}

/** Of goods that go back to a supplier. */
export function isReturn({ context }: Page): boolean {
  return 'supplierId' in context
}

export function isPurchase({ toolNames }: Page): boolean {
  return toolNames.includes('addProduct')
}

/** Rows of a photographed slip, which may have been read wrong. */
/** Nobody who could owe money is named yet. */
export function isWalkIn({ operables }: Page): boolean {
  return operables.some(({ value }) => value === WALK_IN_DISPLAY_NAME)
}

export function isSlip({ toolNames }: Page): boolean {
  return toolNames.includes('rematchOcrProduct')
}

export function activeList({ context }: Page): ScreenAgentCollectionRef | undefined {
  return 'activeCollectionRef' in context ? context.activeCollectionRef : undefined
}

/** The screen as if that list were shown. */
export function showList(page: Page, list: ScreenAgentCollectionRef | undefined): Page {
  const { context } = page
  const isOther = list === 'salesExchangeReturn' || list === 'salesExchangeOut'
  return isOther && 'customerId' in context
    ? { ...page, context: { ...context, activeCollectionRef: list } }
    : page
}
