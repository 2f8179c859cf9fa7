/** Finds the glyph of a name whatever its case, hyphens, underscores and spaces. */

import { IconNames } from './names'

const SEMANTIC: ReadonlyMap<string, string> = new Map(
  Object.entries(IconNames).flatMap(([name, glyph]) => [
    [name.toLowerCase(), glyph],
    [normalized(name), glyph],
  ]),
)

export type GlyphIndex = ReadonlyMap<string, string>

/** ShoppingCart is also found as shopping-cart. */
export function indexGlyphs(glyphNames: readonly string[]): GlyphIndex {
  return new Map(
    glyphNames.flatMap((glyph) => {
      const hyphenated = glyph.replace(/([a-z])([A-Z])/g, '$1-$2')
      return [glyph, hyphenated, normalized(hyphenated)].map((name) => [name.toLowerCase(), glyph])
    }),
  )
}

/** The application's own names come before a glyph of the same name. */
export function findGlyphName(name: string, glyphs: GlyphIndex): string | undefined {
  if (isIconName(name)) return IconNames[name]
  const lowerCase = name.toLowerCase()
  const plain = normalized(name)
  return (
    SEMANTIC.get(lowerCase) ?? SEMANTIC.get(plain) ?? glyphs.get(lowerCase) ?? glyphs.get(plain)
  )
}

function isIconName(name: string): name is keyof typeof IconNames {
  return Object.hasOwn(IconNames, name)
}

function normalized(name: string): string {
  return name.toLowerCase().replace(/[-_\s]/g, '')
}
