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

/** M、L, SML and 红黑各3 are several: how many there are of each only the user knows. */
const SEVERAL = /各|[、,+]|[SML][-~/\s]*\d?X*[SML]|\p{Script=Han}\/\p{Script=Han}/u

/**
 * What the lines leave open of the goods that they name. Beside lines with a size, one without it has a size that
 * wasn't read.
 */
export function findUnreadSpecs(items: readonly SpecifiedLine[]): readonly string[] {
  const codes = new Set(items.map(({ productIdentifier }) => productIdentifier))
  return [...codes].flatMap((code) => {
    const lines = items.filter(({ productIdentifier }) => productIdentifier === code)
    if (code === '') return [`${lines.length} 行没有识别到款号，请核对`]
    const goods = formatIdentifierCodeForDisplay(code)
    return AXES.flatMap(([name, axis]) => {
      const written = lines.map((line) => line[axis])
      const unread = written.filter(isSkipSkuAttributeName).length
      return [
        ...(unread === 0 || unread === lines.length
          ? []
          : [`${goods}：${unread} 行没有识别到${name}，请核对`]),
        ...written
          .filter((text) => SEVERAL.test(text))
          .map((text) => `${goods}：${name} ${text} 不止一种，请核对`),
      ]
    })
  })
}
