/** Reads JSON that was stored or handed in as text; what isn't JSON reads as nothing. */
export function parseStoredJson(text: string | null | undefined): unknown {
  if (!text) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
