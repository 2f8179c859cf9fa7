/** A range of prices takes two lines of a narrow column. */
export function splitSummaryPriceRange(
  text: string,
): { readonly top: string; readonly bottom: string } | undefined {
  const [, lowest, highest] = /^¥(.+)-(.+)$/.exec(text) ?? []
  return lowest && highest ? { top: `¥${lowest}-`, bottom: highest } : undefined
}
