import { type ComponentType, memo } from 'react'
import { Text } from 'react-native'
import type { SvgProps } from 'react-native-svg'
import { createLogger } from '../../log/logger'
import { Colors } from '../tokens'
import { AlipayIcon, WeChatPayIcon } from './brandIcons'
import * as glyphs from './glyphs'
import { findGlyphName, indexGlyphs } from './iconIndex'

export interface GlyphProps extends Omit<SvgProps, 'color'> {
  readonly color?: string
  readonly size?: number
}

/** The other properties of a drawing, such as its `strokeWidth` or `fill`, go to the glyph. */
export interface AppIconProps extends Omit<GlyphProps, 'color' | 'size'> {
  readonly color?: string | undefined
  readonly size?: number | undefined
  readonly name?: string | ComponentType<GlyphProps> | undefined
}

const GLYPHS: Readonly<Record<string, ComponentType<GlyphProps>>> = {
  ...glyphs,
  AlipayIcon,
  WeChatPayIcon,
}
const glyphIndex = indexGlyphs(Object.keys(glyphs))
const logger = createLogger('AppIcon')

export const AppIcon = memo(function AppIcon({
  name,
  color,
  size = 24,
  ...glyphProps
}: AppIconProps) {
  if (!name) return null
  const Glyph = typeof name === 'string' ? findGlyph(name) : name
  // Without a colour a glyph keeps its own.
  if (Glyph) return <Glyph {...glyphProps} {...(color && { color })} size={size} />
  if (typeof name === 'string' && name.length <= 2) {
    return (
      <Text
        allowFontScaling={false}
        style={{ fontSize: size, color: color ?? Colors.text.primary }}
      >
        {name}
      </Text>
    )
  }
  logger.warn(`Icon "${String(name)}" not found in any library.`)
  return null
})

function findGlyph(name: string): ComponentType<GlyphProps> | undefined {
  const glyph = findGlyphName(name, glyphIndex)
  return glyph === undefined ? undefined : GLYPHS[glyph]
}
