import { expect, it } from 'vitest'
import { createReconnectDetector } from './reconnect'

const ONLINE = { isConnected: true, isInternetReachable: true }
const UNTESTED = { isConnected: true, isInternetReachable: null }
const OFFLINE = { isConnected: false, isInternetReachable: false }

it.each([
  {
    what: 'too short an outage',
    reports: [
      [0, OFFLINE],
      [2_999, ONLINE],
    ],
    calls: 0,
  },
  {
    what: 'long enough, measured from its first report',
    reports: [
      [0, UNTESTED],
      [2_000, OFFLINE],
      [3_000, ONLINE],
      [9_000, ONLINE],
    ],
    calls: 1,
  },
  {
    what: 'two short outages',
    reports: [
      [0, OFFLINE],
      [2_000, ONLINE],
      [2_500, OFFLINE],
      [4_500, ONLINE],
    ],
    calls: 0,
  },
] as const)('$what: $calls calls', ({ reports, calls }) => {
  let time = 0
  let count = 0
  const onReconnect = () => {
    count += 1
  }
  const report = createReconnectDetector({ minOfflineMs: 3_000, now: () => time, onReconnect })
  for (const [at, state] of reports) {
    time = at
    report(state)
  }
  expect(count).toBe(calls)
})
