/*
 * Checks where a size that runs on from a style number is parted from it, and which shorter codes
 * and sizes an unknown code may stand for.
 */
import { describe, expect, it } from 'vitest'
import { collectSizeAdhesionInsertions, listClothingSizeDetachCandidates } from './codeSizeSplit'

describe('a size spoken right behind a style number', () => {
  // T100338码 has 3 on both sides of the split, yet needs no timing: only 38 is a shoe size behind
  // a possible code. In K318-3三叉 just one character follows the hyphen, too few to end the code
  // there.
  it.each([
    ['T100338码', [{ index: 5, kind: 'shoeMa' }]],
    ['T1003三十八码', [{ index: 5, kind: 'shoeMa' }]],
    ['T103030码', [{ index: 5, kind: 'shoeMa' }]],
    ['T1003四十码', [{ index: 5, kind: 'shoeMa' }]],
    ['T一零零三四十码', [{ index: 5, kind: 'shoeMa' }]],
    ['九一三零三十四码', [{ index: 4, kind: 'shoeMa' }]],
    ['T1003M码', [{ index: 5, kind: 'shoeMa' }]],
    ['T10033三叉', [{ index: 6, kind: 'clothingX' }]],
    [
      'T1003三叉K31840码',
      [
        { index: 5, kind: 'clothingX' },
        { index: 11, kind: 'shoeMa' },
      ],
    ],
    ['T1003 38码', []],
    ['T1003,38码', []],
    ['T1003XL码', []],
    ['T100329码', []],
    ['K318-3三叉', []],
    ['黑色三十八码', []],
  ])('%s is split at %j', (text, insertions) => {
    expect(collectSizeAdhesionInsertions(text)).toEqual(insertions)
  })

  it('leaves a doubled character to the code unless it was spoken with the size', () => {
    const ranges = [
      { start: 0, end: 5 },
      { start: 5, end: 6 },
      { start: 6, end: 7 },
      { start: 7, end: 8 },
    ]
    const split = (timestamps: number[]) =>
      collectSizeAdhesionInsertions('T1003三三叉', { ranges, timestamps })
    expect(collectSizeAdhesionInsertions('T1003三三叉')).toEqual([])
    // The second 三 starts 400 after the first and 100 before 叉, so it goes with 叉. With 600 in
    // place of 900 it is 100 against 400, and nothing is split.
    expect(split([0, 500, 900, 1000])).toEqual([{ index: 6, kind: 'clothingX' }])
    expect(split([0, 500, 600, 1000])).toEqual([])
  })

  it.each([
    ['T1008XL', 'T1008 XL'],
    ['T10032XL', 'T10032 XL, T1003 2XL'],
    ['T10033X', 'T1003 3XL, T10033 XL'],
    ['T1003170', 'T1003 170'],
    ['K318连衣裙M', 'K318连衣裙 M'],
    ['ABXL', ''],
    [' ', ''],
  ])('%s may be %s', (text, readings) => {
    const candidates = listClothingSizeDetachCandidates(text)
    expect(candidates.map(({ keyword, size }) => `${keyword} ${size}`).join(', ')).toBe(readings)
  })
})
