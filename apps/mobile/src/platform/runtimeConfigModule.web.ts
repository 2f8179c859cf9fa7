import { keyValue } from './keyValue'
import type {
  prepareHostValues as prepareOnDevice,
  readHostValues as readOnDevice,
} from './runtimeConfigModule'

/** In a browser the server that served the page is the host: one built page works on any server. */
const ADDRESS = '/runtime-config.json'
const STORAGE_KEY = 'runtime_config'
const PATIENCE = 1_500

let values: ReturnType<typeof readOnDevice>

export const prepareHostValues: typeof prepareOnDevice = async () => {
  // Without a network the application starts with what it heard last.
  const text = (await askServer()) ?? (await keyValue.get(STORAGE_KEY))
  if (text === null) return
  values = { ...JSON.parse(text), apiBaseUrl: window.location.origin }
  await keyValue
    .set(STORAGE_KEY, text)
    .catch((error) => console.warn('The next start needs the network', error))
}

export const readHostValues: typeof readOnDevice = () => values

async function askServer(): Promise<string | undefined> {
  try {
    const response = await fetch(ADDRESS, { signal: AbortSignal.timeout(PATIENCE) })
    if (!response.ok) return undefined
    return JSON.stringify(await response.json())
  } catch {
    return undefined
  }
}
