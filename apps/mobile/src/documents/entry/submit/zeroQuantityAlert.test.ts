/*
 * Checks that an empty list raises no alert and that two issues with the same row number get one
 * message line each, told apart by their list.
 */
import { expect, it, vi } from 'vitest'
import { alertZeroQuantityCartIssues } from './zeroQuantityAlert'

/**
 * Vitest lifts vi.mock above the imports, so the mock it uses must be hoisted too.
 */
const showAlert = vi.hoisted(() => vi.fn(async () => null))
vi.mock('../../../platform/alert', () => ({ showAlert }))

it('tells the rows of both lists of an exchange apart', () => {
  expect(alertZeroQuantityCartIssues([])).toBe(false)
  expect(showAlert).not.toHaveBeenCalled()
  const issue = { itemId: 'line', rowNumber: 2 }
  const issues = [
    { ...issue, scene: 'salesExchangeOut', productCode: 'B7' },
    { ...issue, scene: 'salesExchangeReturn', productCode: '' },
  ] as const
  expect(alertZeroQuantityCartIssues(issues)).toBe(true)
  const message = expect.stringMatching(/^• 换出 第 2 行 \[B7\]\n• 退回 第 2 行 （无款号）\n\n/)
  expect(showAlert).toHaveBeenCalledWith(expect.objectContaining({ message }))
})
