import type { updateClient as updateClientOfDevice } from './updateClient'

/** A page is current whenever it is loaded. */
export const updateClient: typeof updateClientOfDevice = {
  bundleId: 'built-in',
  checkForUpdate: async () => undefined,
}
