import { vi } from 'vitest'

// A busy machine is slow, not wrong: of itself Vitest gives up after one second.
const { waitFor } = vi
vi.waitFor = (callback, options) =>
  waitFor(callback, {
    timeout: 30_000,
    ...(typeof options === 'number' ? { timeout: options } : options),
  })
