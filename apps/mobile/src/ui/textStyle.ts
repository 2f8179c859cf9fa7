/** How a text's own style meets that of its role. */

import { lineHeightOf } from './density/tables'

export interface TextSizes {
  readonly fontSize?: number | undefined
  readonly lineHeight?: number | undefined
  readonly height?: unknown
}

/**
 * What a style needs besides itself: a line as high as its letters, and no height that would cut
 * them. An undefined entry takes the one of the style away.
 */
export function fitTextBox(style: TextSizes, roleFontSize: number) {
  const lineHeight = style.lineHeight ?? lineHeightOf(style.fontSize ?? roleFontSize)
  const hasOwnSize = style.fontSize !== undefined || style.lineHeight !== undefined
  const isCut = typeof style.height === 'number' && style.height < lineHeight
  return {
    ...(hasOwnSize && { lineHeight }),
    ...(isCut && { height: undefined, minHeight: lineHeight }),
  }
}
