/*
 * Checks which slices are kept and how they are coloured, then the numbers in the arcs' paths at
 * size 100.
 */
import { expect, test } from 'vitest'
import { donutArcs, drawnSlices } from './donut'

const slices = (...values: readonly number[]) =>
  drawnSlices(values.map((value, index) => ({ label: `${index}`, value })))

test('only parts of the total are drawn, in colours that begin anew after ten', () => {
  // Labels are given before the filter and colours after it: the second value keeps '1' but takes
  // the first colour.
  expect(slices(0, 3, -2)).toEqual([{ label: '1', value: 3, color: '#5B8FF9' }])
  const [first, ...others] = slices(...Array.from({ length: 11 }, () => 1))
  expect(others.at(-1)?.color).toBe(first?.color)
  expect(donutArcs([], 100)).toEqual([])
})

test('two halves meet at 12 and 6 o’clock; a single slice is a whole ring that can still be seen', () => {
  // Radius of the ring's middle: 50 - 17.5 / 2.
  const [right, left] = donutArcs(slices(5, 5), 100).map(({ path }) => numbersOf(path))
  // End point, two radii, rotation, large-arc and sweep flags, start point: the right half is
  // drawn backwards, from 6 to 12 o'clock.
  expect(right).toEqual([50, 91.25, 41.25, 41.25, 0, 0, 0, 50, 8.75])
  expect(left).toEqual([50, 8.75, 41.25, 41.25, 0, 0, 0, 50, 91.25])
  const [ring] = donutArcs(slices(3), 100)
  // The ring stops at 359.99 degrees, so this x is about 49.993.
  const [endX = 0, , , , , isLarge] = numbersOf(ring?.path ?? '')
  expect(endX).toBeLessThan(50)
  expect(isLarge).toBe(1)
})

function numbersOf(path: string): readonly number[] {
  return path.split(' ').flatMap((part) => (/[a-z]/i.test(part[0] ?? '') ? [] : [round(part)]))
}

/**
 * Three decimals drop the noise of cos and sin but keep that small gap.
 */
function round(text: string): number {
  return Math.round(Number(text) * 1000) / 1000
}
