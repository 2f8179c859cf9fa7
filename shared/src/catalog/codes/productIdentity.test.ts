/*
 * Checks how a product code comes out of two segments or out of labelled slip fields. A segment
 * that cleans to nothing drops out together with its separator, where composeSpuCode would throw.
 */
import { describe, expect, it } from 'vitest'
import { normalizeProductIdentity, resolveSpuCodeFromFields } from './productIdentity'

describe('product identity', () => {
  it('joins what is left of the segments', () => {
    expect(
      normalizeProductIdentity({ primarySegment: '特价K1 ', secondarySegment: '连衣裙' }),
    ).toEqual({ code: 'K1__连衣裙', productCode: 'K1__连衣裙' })
    expect(
      normalizeProductIdentity({ primarySegment: 'K1', secondarySegment: '（赠）' }).code,
    ).toBe('K1')
  })

  // Without a name field the Chinese part of the style number becomes the descriptor, while the
  // style number itself stays whole.
  it.each([
    [[{ name: '款号', value: 'K123连衣裙' }], 'K123连衣裙__连衣裙'],
    [
      [
        { name: ' 款号 ', value: 'K123' },
        { name: '名称', value: '衬衫' },
      ],
      'K123__衬衫',
    ],
    [[], '未知款号__未知款号'],
  ])('reads the fields %j of a slip', (fields, code) => {
    expect(resolveSpuCodeFromFields(fields)).toEqual({ code })
  })
})
