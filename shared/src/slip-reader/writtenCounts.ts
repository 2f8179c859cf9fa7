/** Colours or sizes that share a cell with their pieces: 红3黑5, S/2 M/3. */

import { parsePurchaseOcrQuantity } from '../recognition/slips/handwrittenNumbers'
import { addsUp } from './lineSums'

type Line = readonly string[]

const AXES = [
  // 各3, 约3 and 退3 name no colour.
  { name: '颜色', written: '(?:(?![各约共退])\\p{Script=Han}){1,4}' },
  { name: '尺码', written: '\\d?X*[SML]|\\d\\d(?=[/:])' },
] as const

interface Count {
  readonly name: string
  readonly pieces: string
}

export function readColourCounts(text: string): readonly Count[] {
  return readCounts(text, AXES[0].written)
}

/** A line for each colour or size, if their pieces are those of the line; otherwise the user is told. */
export function splitWrittenCounts(line: Line, names: readonly string[]): readonly Line[] {
  const quantityAt = names.indexOf('数量')
  for (const { name, written } of AXES) {
    const column = [names.indexOf('颜色'), names.indexOf('尺码'), quantityAt].find(
      (own) => readCounts(line[own] ?? '', written).length > 0,
    )
    if (column === undefined) continue
    const text = line[column] ?? ''
    const counts = readCounts(text, written)
    const pieces = counts.reduce((sum, count) => sum + Number(count.pieces), 0)
    const total = column === quantityAt ? '' : (line[quantityAt] ?? '')
    const isOfAll = total === '' || parsePurchaseOcrQuantity(total) === pieces
    const whole = withTexts(line, names, { 数量: String(pieces) })
    if (!isOfAll || addsUp(whole, names) === false) {
      // A quantity like this can't be read, and is asked for.
      if (column === quantityAt) return [line]
      const remark = [line[names.indexOf('备注')], `${text} 与数量不符，请核对`]
      return [
        withTexts(line, names, {
          [names[column] ?? '']: '',
          备注: remark.filter(Boolean).join(' '),
        }),
      ]
    }
    return counts.map((count, place) =>
      withTexts(line, names, {
        [names[column] ?? '']: '',
        [name]: count.name,
        数量: count.pieces,
        // They are of the whole line.
        金额: '',
        小计: '',
        ...(place > 0 && { 备注: '' }),
      }),
    )
  }
  return [line]
}

function readCounts(text: string, written: string): readonly Count[] {
  const count = `(${written})\\s*[/:x×*(]?\\s*(\\d+)件?\\)?[\\s,、;/]*`
  if (!new RegExp(`^(?:${count})+$`, 'u').test(text)) return []
  return [...text.matchAll(new RegExp(count, 'gu'))].map(([, name = '', pieces = '']) => ({
    name,
    pieces,
  }))
}

function withTexts(
  line: Line,
  names: readonly string[],
  texts: Readonly<Record<string, string>>,
): Line {
  return line.map((text, column) => texts[names[column] ?? ''] ?? text)
}
