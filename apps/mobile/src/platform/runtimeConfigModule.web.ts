import { buildNumberOf, RUNTIME_CONFIG_PATH } from '@corvane/shared/records'
import { expo } from '../../app.json'
import { keyValue } from './keyValue'
import type {
  prepareHostValues as prepareOnDevice,
  readHostValues as readOnDevice,
} from './runtimeConfigModule'

const STORAGE_KEY = 'runtime_config'
const PATIENCE = 1_500
/** Of a browser that has never heard it, and can't start without. */
const FIRST_PATIENCE = 60_000

/** Never the server's: the browser may run a page that it has kept from an older one. */
const OWN_BUILD = { appVersion: expo.version, buildNumber: buildNumberOf(expo.version) }

let values: ReturnType<typeof readOnDevice>

/** In a browser the server that served the page is the host: one built page works on any server. */
export const prepareHostValues: typeof prepareOnDevice = async () => {
  // Without a network the application starts with what it heard last.
  const known = await keyValue.get(STORAGE_KEY)
  const text = (await askServer(known === null ? FIRST_PATIENCE : PATIENCE)) ?? known
  if (text === null) return
  values = { ...JSON.parse(text), ...OWN_BUILD, apiBaseUrl: window.location.origin }
  await keyValue
    .set(STORAGE_KEY, text)
    .catch((error) => console.warn('The next start needs the network', error))
}

export const readHostValues: typeof readOnDevice = () => values

async function askServer(patience: number): Promise<string | undefined> {
  try {
    const response = await fetch(RUNTIME_CONFIG_PATH, { signal: AbortSignal.timeout(patience) })
    if (!response.ok) return undefined
    return JSON.stringify(await response.json())
  } catch {
    return undefined
  }
}
