import { requireNativeModule } from 'expo'
import type { ExpoUpdatesModule } from 'expo-updates'
import type { UpdateClient } from './codeUpdates'

/** Asked without its library, whose modules each start would have to evaluate. */
const host = requireNativeModule<ExpoUpdatesModule>('ExpoUpdates')

/** The host looks for newer code at each start, too: that replaces even code that gets no further. */
export const updateClient: UpdateClient = {
  bundleId: host.updateId ?? 'built-in',
  async checkForUpdate() {
    // While debugging, a phone runs what Metro gives it.
    if (!host.isEnabled) return undefined
    const found = await host.checkForUpdateAsync()
    if (!found.isAvailable) {
      return `${found.reason}` === 'updatePreviouslyFailed' ? 'crashed' : undefined
    }
    // Android hands it over as text.
    const { id } = 'manifest' in found ? found.manifest : JSON.parse(found.manifestString)
    return { id, install: () => host.fetchUpdateAsync() }
  },
}
