import { expect, it } from 'vitest'
import { createImagePickSession } from './pickSession'

it('takes one choice at a time, and another when the camera has never answered', () => {
  let time = 0
  const session = createImagePickSession(() => time)
  const first = session.begin()
  expect(first?.supersededStale).toBe(false)
  expect(session.begin()).toBeUndefined()
  time = 1400
  session.touch(first?.id ?? 0)
  time = 2000
  expect(session.begin()).toBeUndefined()
  time = 60_000
  const second = session.begin()
  expect(second?.supersededStale).toBe(true)
  // The late answer of the first one neither counts nor ends the second.
  session.end(first?.id ?? 0)
  expect([first, second].map((ticket) => session.isCurrent(ticket?.id ?? 0))).toEqual([false, true])
  session.end(second?.id ?? 0)
  expect(session.begin()?.supersededStale).toBe(false)
})
