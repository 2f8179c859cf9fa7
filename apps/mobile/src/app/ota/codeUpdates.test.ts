/*
 * Runs `installNewerCode` with the real client on a faked native module, and checks whether code
 * is fetched and at which level the outcome is logged.
 */
import { expect, it, vi } from 'vitest'
import { LogCollector } from '../../log/logCollector'
import { installNewerCode } from './codeUpdates'
import { updateClient } from './updateClient'

/**
 * Hoisted because the mock below is moved above the imports, and `updateClient` asks for the
 * module as soon as it is loaded.
 */
const host = vi.hoisted(() => ({
  isEnabled: true,
  checkForUpdateAsync: vi.fn(),
  fetchUpdateAsync: vi.fn(),
}))
vi.mock('expo', () => ({ requireNativeModule: () => host }))

it.each([
  ['newer code for iPhones is installed', { isAvailable: true, manifest: { id: 'b2' } }, 1, 'info'],
  ['and so is that for Android', { isAvailable: true, manifestString: '{"id":"b2"}' }, 1, 'info'],
  [
    'what crashed here is not',
    { isAvailable: false, reason: 'updatePreviouslyFailed' },
    0,
    'error',
  ],
  ['a server that is away harms nothing', new Error('away'), 0, 'warn'],
])('%s, and the run log says so', async (_, answer, installs, level) => {
  // The fake is shared by all rows, so the calls of the row before have to go.
  host.fetchUpdateAsync.mockClear()
  // A rejected check has to end as a warning: were the error passed on, the await below would fail
  // the test.
  if (answer instanceof Error) host.checkForUpdateAsync.mockRejectedValue(answer)
  else host.checkForUpdateAsync.mockResolvedValue(answer)
  const log = vi.spyOn(LogCollector, 'add')
  await installNewerCode(updateClient)
  expect(host.fetchUpdateAsync).toHaveBeenCalledTimes(installs)
  // The last entry counts, as a successful run logs the find before the installation. The level is
  // the second argument.
  expect(log.mock.lastCall?.[1]).toBe(level)
})
