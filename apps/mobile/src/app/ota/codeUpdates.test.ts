import { expect, it, vi } from 'vitest'
import { installNewerCode } from './codeUpdates'
import { builtInCode } from './updateClient'

it.each([
  { what: 'code that its maker has signed is installed', signature: 'c2ln', installs: 1 },
  { what: 'unsigned code is refused, whoever offers it', signature: undefined, installs: 0 },
])('$what', async ({ signature, installs }) => {
  const updateBundle = vi.fn(async () => {})
  const update = { id: 'b2', status: 'UPDATE', shouldForceUpdate: false } as const
  const checkForUpdate = vi.fn(async () => ({ ...update, signature, updateBundle }))
  await installNewerCode({ ...builtInCode, checkForUpdate }, 'https://shop.example')
  expect(checkForUpdate).toHaveBeenCalledWith('https://shop.example/hot-updater')
  expect(updateBundle).toHaveBeenCalledTimes(installs)
})
