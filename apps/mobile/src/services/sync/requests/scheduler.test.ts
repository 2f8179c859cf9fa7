/*
 * Tests the scheduler with a clock that stands still until a test moves it and with runs that go
 * on until a test ends them. `run` adds an entry to `runs`, and `onChange` puts the newest state
 * into `state`, so a test asks, ends or fails a run, and then reads both. The first run is entered
 * before `requestSync` returns, so `runs[0]` is there without waiting.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import {
  createSyncScheduler,
  INITIAL_SYNC_STATE,
  type ScheduledRun,
  type SyncScheduler,
  type SyncState,
} from './scheduler'
import { SYNC_THROTTLE_MS } from './throttle'

interface OpenRun extends ScheduledRun {
  readonly end: () => Promise<void>
  readonly fail: (message: string) => Promise<void>
}

let now: number
let state: SyncState
let runs: readonly OpenRun[]
let scheduler: SyncScheduler

beforeEach(() => {
  now = 50_000
  state = INITIAL_SYNC_STATE
  runs = []
  scheduler = createSyncScheduler({
    now: () => now,
    throttleMs: SYNC_THROTTLE_MS,
    run: (run) =>
      new Promise<void>((resolve, reject) => {
        // Waits for a timer after settling, so that the scheduler's promise callbacks, and with
        // them the start of a following run, are done before the test looks.
        const end = async () => {
          resolve()
          await consequences()
        }
        const fail = async (message: string) => {
          reject(new Error(message))
          await consequences()
        }
        runs = [...runs, { ...run, end, fail }]
      }),
    onChange: (changed) => {
      state = changed
    },
  })
})

const consequences = () => new Promise((resolve) => setTimeout(resolve))

describe('one run at a time', () => {
  // The shared run carries the reason of the first who asked, here `post_write`. Its failure
  // reaches both who share it, and `syncCount` stays at 1.
  it('all who ask during a run share a further one, which has their changes', async () => {
    const first = scheduler.requestSync('manual')
    const sale = scheduler.requestSync('post_write')
    const hint = scheduler.requestSync('peer_write')
    expect(state).toMatchObject({ runtimeStatus: 'running', queuedRequestCount: 2 })
    expect(runs).toHaveLength(1)

    await runs[0]?.end()
    await first
    expect(runs.map(({ reason }) => reason)).toEqual(['manual', 'post_write'])
    expect(state).toMatchObject({ runtimeStatus: 'running', queuedRequestCount: 0, syncCount: 1 })

    // Handlers are attached before the run fails; otherwise both rejections would go unhandled.
    const outcomes = Promise.allSettled([sale, hint])
    await runs[1]?.fail('服务器繁忙')
    expect(await outcomes).toMatchObject([{ status: 'rejected' }, { status: 'rejected' }])
    expect(state).toMatchObject({ runtimeStatus: 'idle', syncCount: 1, lastError: '服务器繁忙' })

    void scheduler.requestSync('manual')
    expect(state.lastError).toBeUndefined()
  })
})

describe('windows', () => {
  // The window is open at its end: for `interval`, 9,999 < 10,000 needs no run, but 10,000 does. A
  // window of 0 holds nobody back, even in the same millisecond.
  it.each([
    { reason: 'interval', after: 9_999, runs: 1 },
    { reason: 'interval', after: 10_000, runs: 2 },
    { reason: 'manual', after: 1_000, runs: 1 },
    { reason: 'post_write', after: 0, runs: 2 },
  ] as const)('$reason, $after ms after a run began: $runs in all', async (request) => {
    void scheduler.requestSync('app_resume')
    await runs[0]?.end()
    now += request.after
    void scheduler.requestSync(request.reason)
    expect(runs).toHaveLength(request.runs)
  })

  it('a failed run keeps nobody waiting: back online, the device synchronises at once', async () => {
    const offline = scheduler.requestSync('interval')
    // 500 ms lie well within the 10,000 of `network_reconnect`; the second run begins only because
    // a failure forgets when the run started.
    await Promise.all([expect(offline).rejects.toThrow('设备离线'), runs[0]?.fail('设备离线')])
    now += 500
    void scheduler.requestSync('network_reconnect')
    expect(runs).toHaveLength(2)
  })
})

describe('the end of a session', () => {
  it('a run of the last user ends first, and counts neither for them nor for the next', async () => {
    const pull = scheduler.requestSync('post_login')
    const sale = scheduler.requestSync('post_write')
    scheduler.reinitializeSync()
    await sale
    const nextUser = scheduler.requestSync('post_sms_login')
    // The aborted run is still at work, so the next user's request is queued instead of starting
    // beside it, while `sale` was settled without a run.
    expect(runs.map(({ signal }) => signal.aborted)).toEqual([true])
    expect(state).toMatchObject({ queuedRequestCount: 1, syncCount: 0 })

    await runs[0]?.fail('aborted')
    await pull
    expect(runs.map(({ reason }) => reason)).toEqual(['post_login', 'post_sms_login'])
    expect(state).toMatchObject({ runtimeStatus: 'running', lastError: undefined })
    await runs[1]?.end()
    await nextUser
    expect(state.syncCount).toBe(1)
  })

  it('nothing runs during a halt, and whoever empties the database can wait for the last run', async () => {
    void scheduler.requestSync('interval')
    scheduler.haltSync()
    let isIdle = false
    const idle = scheduler.whenIdle().then(() => {
      isIdle = true
    })
    // Settled at once by the halt, without a run, while the aborted one still keeps `whenIdle`
    // waiting.
    await scheduler.requestSync('peer_write')
    expect([isIdle, state.runtimeStatus]).toEqual([false, 'halted'])

    await runs[0]?.end()
    await idle
    await scheduler.requestSync('manual')
    expect(runs).toHaveLength(1)
    expect(state).toMatchObject({ runtimeStatus: 'halted', syncCount: 0 })

    scheduler.reinitializeSync()
    void scheduler.requestSync('post_startup')
    expect(runs).toHaveLength(2)
  })
})
