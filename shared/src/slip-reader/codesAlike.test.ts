import { expect, test } from 'vitest'
import { findCodesAlike } from './codesAlike'

/** Each code by all that it may be; the others are less likely by a step each. */
function readAlike(codes: readonly string[]) {
  const cells = codes.map((readings) => {
    const mayBe = readings.split(' ').map((text, step) => ({ text, likelihood: -step }))
    const place = { left: 0, right: 0, top: 0, bottom: 0 }
    return { ...place, text: mayBe[0]?.text ?? '', confidence: 1, isDoubtful: true, mayBe }
  })
  const alike = findCodesAlike(cells)
  return cells.map((cell) => alike.get(cell) ?? cell.text).join(' ')
}

test.each([
  ['a letter in front', ['N621', 'U627 N627', 'N645 M645'], 'N621 N627 N645'],
  ['a letter behind', ['826J', '8250 825J', '827J 8270'], '826J 825J 827J'],
  ['a dash', ['26-27', '26127 26-27', '26-31'], '26-27 26-27 26-31'],
  ['another letter on one', ['K100', 'K200', 'T300 1300'], 'K100 K200 T300'],
])('doubtful codes are like the others of a slip: %s', (_name, codes, read) => {
  expect(readAlike(codes)).toBe(read)
})
