import type { askForLastingStorage as onDevices } from './lastingStorage'

/** When the disk gets full, browsers throw away what pages have stored, also sales that nobody else has yet. */
export const askForLastingStorage: typeof onDevices = () => {
  // Whatever the browser or its user decides, the shop works.
  ask().catch(() => {})
}

async function ask(): Promise<void> {
  // Firefox would ask its user at each start, also one who has agreed.
  if (!(await navigator.storage.persisted())) await navigator.storage.persist()
}
