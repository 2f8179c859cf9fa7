/** For tests: ids and time, the same on every run of a seed. All clocks may be wrong. */

import { setIdGenerator } from '@corvane/shared/catalog'
import { setGenerator } from '@nozbe/watermelondb/utils/common/randomId'
import { vi } from 'vitest'
import { type Chance, createChance } from './chance'

/** The server's database has timers of its own and must not see the year change. */
let time = Date.now()
let shownOffset = 0
let machines: Chance
let serverOffset = 0

export function beginWorld(seed: number): void {
  const chance = createChance(seed + 1_000_000)
  machines = createChance(seed + 2_000_000)
  serverOffset = 0
  const digits = (count: number) =>
    Array.from({ length: count }, () => chance.below(16).toString(16)).join('')
  const nextId = () => `${digits(8)}-${digits(4)}-4${digits(3)}-8${digits(3)}-${digits(12)}`
  setIdGenerator(nextId)
  setGenerator(nextId)
  vi.useRealTimers()
  time = Date.now()
  shownOffset = 0
  vi.useFakeTimers({ toFake: ['Date'], now: time })
}

export function endWorld(): void {
  vi.useRealTimers()
}

export function passTime(minutes: number): void {
  time += minutes * 60_000
  vi.setSystemTime(time + shownOffset)
}

/** Its clock may be some hours behind. */
export function moveServer(): void {
  serverOffset = machines.below(4) * -3_600_000
}

export function atServer<Answer>(work: () => Promise<Answer>): Promise<Answer> {
  return withClock(serverOffset, work)
}

/** While the work goes on, clocks are wrong by so many milliseconds. */
export async function withClock<Answer>(
  offset: number,
  work: () => Promise<Answer>,
): Promise<Answer> {
  const before = shownOffset
  showOffset(offset)
  try {
    return await work()
  } finally {
    showOffset(before)
  }
}

function showOffset(offset: number): void {
  if (offset === shownOffset) return
  shownOffset = offset
  vi.setSystemTime(time + offset)
}
