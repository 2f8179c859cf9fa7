import { setStringAsync } from 'expo-clipboard'

/** False where the browser refuses: outside https, or before the page was touched. */
export async function copyText(text: string): Promise<boolean> {
  try {
    return await setStringAsync(text)
  } catch {
    return false
  }
}
