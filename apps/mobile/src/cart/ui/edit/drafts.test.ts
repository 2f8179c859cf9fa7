/*
 * Checks which texts count as a price or a quantity. Each price goes through both resolvers, the
 * one for typing and the one for leaving the field.
 */
import { expect, test } from 'vitest'
import {
  resolveLiveDecimalDraft,
  resolveLiveDecimalDraftOnFinalize,
  resolveLiveIntegerDraft,
} from './drafts'

/**
 * Turns keep-draft into undefined, so that a row can name it.
 */
const numberOf = (draft: ReturnType<typeof resolveLiveDecimalDraft>) =>
  draft.kind === 'committable' ? draft.value : undefined

// More digits may follow "12." and "12,5", so they wait until the field is left. 400 nines are too
// large for a double.
test.each<[text: string, typed: number | undefined, left: number | undefined]>([
  [' 12 ', 12, 12],
  ['.5', 0.5, 0.5],
  ['0.50', 0.5, 0.5],
  ['12.', undefined, 12],
  ['12,5', undefined, 12.5],
  ['12..', undefined, undefined],
  ...['', ' ', '.', '1.2.3', '-1', '1e3', '¥12', '9'.repeat(400)].map(
    (text): [string, undefined, undefined] => [text, undefined, undefined],
  ),
])('the price "%s" is %s while typed and %s when left', (text, typed, left) => {
  expect(numberOf(resolveLiveDecimalDraft(text))).toBe(typed)
  expect(numberOf(resolveLiveDecimalDraftOnFinalize(text))).toBe(left)
})

// 9007199254740992 is 2 to the power of 53, one above the largest safe integer.
test.each<[text: string, least: number, quantity: number | undefined]>([
  ['007', 0, 7],
  ['0', 0, 0],
  ['0', 1, undefined],
  ['9007199254740992', 0, undefined],
  ...['', '12.0', '-3', '+3', '1 2'].map((text): [string, number, undefined] => [
    text,
    0,
    undefined,
  ]),
])('the quantity "%s" of at least %s is %s', (text, minQuantity, quantity) => {
  expect(numberOf(resolveLiveIntegerDraft(text, minQuantity))).toBe(quantity)
})
