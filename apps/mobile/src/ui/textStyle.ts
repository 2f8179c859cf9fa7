/** How a text's own style meets that of its role. */

import { lineHeightOf } from './density/tables'

export interface TextSizes {
  readonly fontSize?: number | undefined
  readonly lineHeight?: number | undefined
  readonly height?: unknown
}

/** A line is as high as its letters, and no fixed height cuts them. */
export function fitTextStyle<Style extends TextSizes>(style: Style, roleFontSize: number) {
  const lineHeight = style.lineHeight ?? lineHeightOf(style.fontSize ?? roleFontSize)
  const hasOwnSize = style.fontSize !== undefined || style.lineHeight !== undefined
  const { height, ...free } = style
  const isCut = typeof height === 'number' && height < lineHeight
  return {
    ...(isCut ? free : style),
    ...(hasOwnSize && { lineHeight }),
    ...(isCut && { minHeight: lineHeight }),
  }
}
