import { isSkipSkuAttributeName } from '../../catalog/codes/codes'
import { formatIdentifierCodeForDisplay } from './slipColumns'

const AXES = [
  ['颜色', 'colorName'],
  ['尺码', 'sizeName'],
] as const

interface SpecifiedLine {
  readonly productIdentifier: string
  readonly colorName: string
  readonly sizeName: string
}

/** Beside lines of the same goods that have a size, one without it has a size that wasn't read. */
export function findUnreadSpecs(items: readonly SpecifiedLine[]): readonly string[] {
  const codes = new Set(items.map(({ productIdentifier }) => productIdentifier))
  return [...codes].flatMap((code) => {
    const lines = items.filter(({ productIdentifier }) => productIdentifier === code)
    return AXES.flatMap(([name, axis]) => {
      const unread = lines.filter((line) => isSkipSkuAttributeName(line[axis])).length
      if (unread === 0 || unread === lines.length) return []
      return [`${formatIdentifierCodeForDisplay(code)}：${unread} 行没有识别到${name}，请核对`]
    })
  })
}
