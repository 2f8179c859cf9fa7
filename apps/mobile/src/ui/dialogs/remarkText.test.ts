import { expect, test } from 'vitest'
import { cutRemark } from './remarkText'

test('a long remark is cut, but never through an emoji', () => {
  expect(cutRemark('字'.repeat(250))).toHaveLength(200)
  expect(cutRemark(`${'字'.repeat(199)}👗`)).toBe('字'.repeat(199))
  expect(cutRemark(`${'字'.repeat(198)}👗`)).toHaveLength(200)
})
