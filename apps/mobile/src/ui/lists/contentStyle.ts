const KEPT = [
  'padding',
  'paddingTop',
  'paddingRight',
  'paddingBottom',
  'paddingLeft',
  'paddingHorizontal',
  'paddingVertical',
  'backgroundColor',
] as const
type Kept = (typeof KEPT)[number]

/** A recycled list places its rows itself: margins, gaps and flex around them would mislead it. */
export function listContentStyle<Style extends { readonly [Key in Kept]?: unknown }>(
  style: Style,
): Pick<Style, Kept> {
  const kept = { ...style }
  for (const key in kept) if (!isKept(key) || kept[key] === undefined) delete kept[key]
  return kept
}

function isKept(key: string): key is Kept {
  return KEPT.some((kept) => kept === key)
}
