import { expect, test } from 'vitest'
import { likelihoodOf } from './lineLikelihood'

test('all texts that a line may hold are as likely together as it is certain', () => {
  // Three steps, each with a gap, an a and a b.
  const told = Float32Array.from([0.2, 0.7, 0.1, 0.5, 0.4, 0.1, 0.1, 0.3, 0.6])
  const one = ['a', 'b']
  const two = ['aa', 'ab', 'ba', 'bb']
  const three = ['aba', 'bab']
  const shareOf = (text: string) => Math.exp(likelihoodOf(text, told, ['a', 'b']))
  const sum = ['', ...one, ...two, ...three].reduce((all, text) => all + shareOf(text), 0)
  expect(sum).toBeCloseTo(1, 3)
  // A letter that is written twice needs a gap between: a, gap, a.
  expect(shareOf('aa')).toBeCloseTo(0.7 * 0.5 * 0.3, 3)
})
