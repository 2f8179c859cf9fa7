import { Linking } from 'react-native'
import { allowedScheme } from './linkRules'

/**
 * Opens a link outside the application: http, https, tel, mailto, and the schemes that the caller lists.
 * False: nothing was opened, because the link is not allowed or no application here takes it.
 */
export async function openLink(
  url: string,
  extraSchemes: readonly string[] = [],
): Promise<boolean> {
  if (allowedScheme(url, extraSchemes) === null) return false
  return Linking.openURL(url).then(
    () => true,
    () => false,
  )
}
