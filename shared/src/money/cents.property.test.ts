import fc from 'fast-check'
import { expect, it } from 'vitest'
import { sumLineAmounts } from './cents'

/** A number as a column holds it: a count of units of its last decimal. */
interface Decimal {
  readonly units: bigint
  readonly scale: number
}

const MAX_LINES = 8
const MAX_TOTAL_CENTS = 10n ** 15n

// Numbers carry 15 digits faithfully. That is every digit of a price below ten million yuan; a
// greater one is exact as long as it is in whole cents and for whole pieces.
const line = fc
  .oneof(
    fc.record({ price: decimal(15, 8), quantity: decimal(15, 4) }),
    fc.record({ price: decimal(13, 2), quantity: decimal(11, 0) }),
  )
  .map(({ price, quantity }) => ({
    unitPrice: toNumber(price),
    quantity: toNumber(quantity),
    exactCents: exactCents(price, quantity),
  }))
  .filter(({ exactCents }) => exactCents < MAX_TOTAL_CENTS / BigInt(MAX_LINES))

it('adds up a cart to the very cent, whatever its prices and quantities', () => {
  fc.assert(
    fc.property(fc.array(line, { maxLength: MAX_LINES }), (lines) => {
      const units = lines.reduce((sum, { exactCents }) => sum + exactCents, 0n)
      expect(sumLineAmounts(lines)).toBe(toNumber({ units, scale: 2 }))
    }),
    { numRuns: 1000 },
  )
})

/** The number of digits is drawn first: drawn from the whole range, nearly every number is huge. */
function decimal(maxDigits: number, scale: number): fc.Arbitrary<Decimal> {
  return fc
    .integer({ min: 1, max: maxDigits })
    .chain((digits) => fc.bigInt({ min: 0n, max: 10n ** BigInt(digits) - 1n }))
    .map((units) => ({ units, scale }))
}

function toNumber({ units, scale }: Decimal): number {
  return Number(`${units}e-${scale}`)
}

/** Half a cent rounds up. */
function exactCents(price: Decimal, quantity: Decimal): bigint {
  const unitsPerCent = 10n ** BigInt(price.scale + quantity.scale - 2)
  return (2n * price.units * quantity.units + unitsPerCent) / (2n * unitsPerCent)
}
