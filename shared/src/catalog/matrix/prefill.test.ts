/*
 * Checks how prefilled data becomes cart input: the entry options of one line, its explicit price,
 * the axes still to be asked for, and a matrix built from loose cells. The matrix cases first
 * build single cells and then merge them, so colours, quantities and prices are checked on the
 * combined result.
 */
import { describe, expect, it } from 'vitest'
import {
  buildPrefillMatrixCell,
  getPrefillSkuGaps,
  mergePrefillMatrixSkuStates,
  resolvePrefillCartEntry,
  resolvePrefillExplicitUnitPrice,
} from './prefill'
import { quantitiesOf } from './testMatrix'

describe('a prefilled line enters the cart', () => {
  const single = { specMode: 'single' } as const

  // A single line without a quantity enters as 1, but a given 0 stays 0. When one axis is named,
  // the other is hinted as not split; with both at their defaults there is no hint. A multi line
  // passes on its price but not its quantity.
  it.each([
    {
      prefill: { ...single, colorName: ' 黑 ', unitPrice: 9 },
      options: {
        quantity: 1,
        unitPrice: 9,
        tagOcrHint: { colorName: '黑', sizeName: '不分码' },
      },
    },
    {
      prefill: { ...single, colorName: '均色', sizeName: 'M', quantity: 0 },
      options: { quantity: 0, tagOcrHint: { colorName: '不分色', sizeName: 'M' } },
    },
    { prefill: { ...single, colorName: '均色', sizeName: '均码' }, options: { quantity: 1 } },
    { prefill: { specMode: 'multi', quantity: 3, unitPrice: 9 }, options: { unitPrice: 9 } },
  ] as const)('$prefill', ({ prefill, options }) => {
    expect(resolvePrefillCartEntry(prefill)).toEqual(options)
  })

  it('with the price of its layers, else the one given', () => {
    const price = (linePricing: object, unitPrice?: number) =>
      resolvePrefillExplicitUnitPrice({ linePricing, unitPrice })
    expect(price({ history: 35 }, 40)).toBe(35)
    expect(price({}, 40)).toBe(40)
    expect(price({})).toBeUndefined()
  })

  it('with a gap only where one axis is named', () => {
    expect(getPrefillSkuGaps({ sizeName: 'M' })).toEqual(['color'])
    // 均码 doesn't count as naming a size, so beside a real colour the size is still a gap.
    expect(getPrefillSkuGaps({ colorName: '黑', sizeName: '均码' })).toEqual(['size'])
    expect(getPrefillSkuGaps({})).toEqual([])
  })
})

describe('colours and sizes sold of a product that does not exist yet', () => {
  // " 红" and 红 are the same colour, so 2 and 1 make 3 pieces. The later price of 75 replaces 80,
  // unlike in mergeSkuMatrixAllocations, where the first price stays; the retail price of 99
  // survives because the later cell has none.
  it('form one matrix of just those cells; a colour named twice is one colour', () => {
    const matrix = mergePrefillMatrixSkuStates([
      buildPrefillMatrixCell('红', 'M', 2, 80, { archiveRetailPrice: 99 }),
      buildPrefillMatrixCell('白', 'L', 3),
      buildPrefillMatrixCell(' 红', 'M', 1, 75),
    ])
    if (!matrix) throw new Error('no matrix was made')
    expect(matrix.catalog.colors.map(({ name }) => name)).toEqual(['红', '白'])
    expect(quantitiesOf(matrix)).toEqual({ '红/M': 3, '白/L': 3 })
    const [red, white] = Object.values(matrix.allocations)
    expect(red).toMatchObject({ entered: 75, archiveRetailPrice: 99 })
    // A cell without a price lacks the field altogether.
    expect(white).not.toHaveProperty('entered')
  })

  // A blank size, a fraction of a piece or a negative price voids the whole matrix, even though
  // the 白/M cell beside it is usable.
  it.each([
    { cell: buildPrefillMatrixCell('红', ' ', 1) },
    { cell: buildPrefillMatrixCell('红', 'M', 1.5) },
    { cell: buildPrefillMatrixCell('红', 'M', 1, -1) },
  ])('form none when a cell is unusable: $cell', ({ cell }) => {
    expect(
      mergePrefillMatrixSkuStates([buildPrefillMatrixCell('白', 'M', 1), cell]),
    ).toBeUndefined()
  })
})
