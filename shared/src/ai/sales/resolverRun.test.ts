/*
 * Walks one sale through the resolver from the heard words to the opened screen. Each run gets the
 * same recalled records, while the input grows by one answer: the buyer first, then the product.
 * The resolver keeps no state between the runs here; what was decided travels only in the input,
 * so each reply must be applied to the result of the one before.
 */
import { expect, it } from 'vitest'
import { coerceAnalyticsCardPayload } from '../analytics/artifacts'
import { validateAiScreenParams } from './capability'
import {
  SALES_CUSTOMER_DECISION_CARD_ID,
  SALES_PRODUCT_LINES_DECISION_CARD_ID,
} from './decisionIds'
import { applySalesDecisionReplyToToolInput } from './resolveInput'
import { runSalesResolver } from './resolverRun'

it('asks for the buyer, then for the product, and opens the sale with lines and settlement', () => {
  // No quantity is given, so the 1 in the product card below comes from the resolver's default.
  const heard = {
    lines: [{ itemId: 'l1', keyword: '卫衣', color: '黑色' }],
    buyer: { keyword: '王姐' },
    settlement: { paymentMethod: 'wechat' as const, discount: 10 },
  }
  // Two customers share 王姐 and two products share 卫衣, so neither can be settled without asking.
  const recalled = {
    customers: [
      { id: 'c1', name: '王姐女装', mobile: '13800000000' },
      { id: 'c2', name: '王姐童装' },
    ],
    products: {
      l1: [
        { id: '1', businessId: 'p1', code: '卫衣101' },
        { id: '2', businessId: 'p2', code: '卫衣102' },
      ],
    },
  }

  const buyerCard = runSalesResolver(heard, recalled)
  expect(buyerCard).toMatchObject({ kind: 'card', cardId: SALES_CUSTOMER_DECISION_CARD_ID })
  const withBuyer = applySalesDecisionReplyToToolInput(heard, {
    cardId: SALES_CUSTOMER_DECISION_CARD_ID,
    decisionMode: 'select',
    selectedId: 'c1',
    selectedLabel: '王姐女装',
  })

  const productCard = runSalesResolver(withBuyer, recalled)
  expect(productCard).toMatchObject({ kind: 'card', cardId: SALES_PRODUCT_LINES_DECISION_CARD_ID })
  // Narrows the union; any other kind of action makes this false and the check below fail.
  const payload = productCard?.kind === 'card' && productCard.payload
  expect(coerceAnalyticsCardPayload('decision', payload)).toMatchObject({
    payload: { items: [{ itemId: 'l1', quantity: 1, status: 'multiple' }] },
    validationErrors: [],
  })
  const withProduct = applySalesDecisionReplyToToolInput(withBuyer, {
    cardId: SALES_PRODUCT_LINES_DECISION_CARD_ID,
    decisionMode: 'resolve',
    resolvedItems: [{ itemId: 'l1', selectedOptionId: 'p2', quantity: 1 }],
  })

  // The reply brought neither colour nor phone: the colour comes from the heard line, the phone
  // from the recalled customer c1.
  const params = {
    initialItems: [{ productBusinessId: 'p2', quantity: 1, colorName: '黑色' }],
    initialCustomerId: 'c1',
    initialCustomerName: '王姐女装',
    initialCustomerPhone: '13800000000',
    initialPaymentMethod: 'wechat',
    initialDiscount: 10,
  }
  const opened = runSalesResolver(withProduct, recalled)
  expect(opened).toEqual({ kind: 'navigate', screen: 'Sales', params })
  // Ties the resolver's output to the rules for screen parameters, so a renamed key shows up here.
  expect(validateAiScreenParams('Sales', params)).toEqual({ valid: true, errors: [] })
})
