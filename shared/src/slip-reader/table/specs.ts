import { readSizeHeader } from '../../recognition/slips/slipColumns'
import { hasColorWord } from '../../recognition/speech/spokenAttributes'

type Line = readonly string[]
type Specs = Readonly<Record<'颜色' | '尺码', string>>

/** 红 M is a colour and a size, and 110-120 a size; undefined for what names goods. */
export function readSpecs(text: string): Specs | undefined {
  const words = text.split(/[\s/]+|(?<=\p{Script=Han})[-,、:]?(?=[A-Za-z\d])/u).filter(Boolean)
  const sizes = words.filter(isSize)
  const colours = words.filter((word) => !isSize(word))
  const isRead =
    words.length > 0 &&
    sizes.length <= 1 &&
    colours.length <= 1 &&
    colours.every((word) => /^\p{Script=Han}{1,4}$/u.test(word) && hasColorWord(word))
  return isRead ? { 颜色: colours[0] ?? '', 尺码: sizes[0] ?? '' } : undefined
}

/** Many slips have one column for both, headed by either. */
export function separateSpecs(line: Line, names: readonly string[]): Line {
  const written = ['颜色', '尺码'].map((name) => line[names.indexOf(name)] ?? '').filter(Boolean)
  const specs = written.length === 1 ? readSpecs(written[0] ?? '') : undefined
  if (!specs) return line
  return line.map((text, column) => {
    const name = names[column]
    return name === '颜色' || name === '尺码' ? specs[name] : text
  })
}

/** From 200 on it is rather a code. */
function isSize(word: string): boolean {
  return (
    /^\d{2,3}-\d{2,3}$/.test(word) || (readSizeHeader(word) !== null && !/^[2-9]\d\d/.test(word))
  )
}
