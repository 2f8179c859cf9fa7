import { expect, it } from 'vitest'
import { hashInTurn } from './doorQueue'
import { Refusal } from './refusal'

it('who has tried least comes next, and of too many who wait, who has tried most is sent away', async () => {
  const done: number[] = []
  const visit = (tries: number) => hashInTurn(tries, async () => void done.push(tries))
  const tries = [5, 5, ...Array.from({ length: 79 }, () => 7), 9, 1, 1]
  const answers = await Promise.all(tries.map(visit))
  expect(done.slice(0, 5)).toEqual([5, 5, 1, 1, 7])
  expect(tries.filter((_, place) => answers[place] instanceof Refusal)).toEqual([7, 9])
})
