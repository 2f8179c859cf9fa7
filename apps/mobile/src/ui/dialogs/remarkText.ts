export const REMARK_MAX_LENGTH = 200

/** The part of a remark that is kept. An emoji at the end is kept whole or not at all. */
export function cutRemark(text: string): string {
  const cut = text.slice(0, REMARK_MAX_LENGTH)
  return cut.length < text.length ? cut.replace(/[\ud800-\udbff]$/, '') : cut
}
