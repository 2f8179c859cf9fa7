import { expect, test, vi } from 'vitest'
import { createSerialRunner } from './serialRunner'

test('jobs run one after another, whatever becomes of the ones before', async () => {
  const run = createSerialRunner()
  const steps: string[] = []
  const job = (name: string, end: () => void) => async () => {
    steps.push(`${name} begins`)
    await Promise.resolve()
    steps.push(`${name} ends`)
    end()
  }
  run(job('first', () => {}))
  run(job('second', () => expect.fail('rejected')))
  run(() => expect.fail('thrown'))
  run(job('last', () => {}))
  expect(steps).toEqual(['first begins'])
  await vi.waitFor(() => expect(steps).toHaveLength(6))
  expect(steps).toEqual(
    ['first', 'second', 'last'].flatMap((name) => [`${name} begins`, `${name} ends`]),
  )
})
