const ORDINARY_SCHEMES = ['http', 'https', 'tel', 'mailto']

/**
 * The scheme of a link that may leave the application, or null. Links come from messages and product
 * texts: a browser would run `javascript:` with the rights of the page.
 */
export function allowedScheme(url: string, extraSchemes: readonly string[]): string | null {
  const scheme = /^([a-z][a-z0-9+.-]*):./i.exec(url)?.[1]?.toLowerCase()
  if (scheme === undefined || scheme === 'javascript') return null
  return [...ORDINARY_SCHEMES, ...extraSchemes].includes(scheme) ? scheme : null
}
