import { type Print, printText } from '../../../../tools/printText'
import { createRandom } from '../seeds/random'
import { photograph } from './testPhoto'

export interface SlipLook {
  readonly isRuled?: boolean
  /** In degrees. */
  readonly tilt?: number
  readonly print?: Print
  readonly letterHeight?: number
  /** The row that a pen has struck out. */
  readonly struckOut?: number
}

/** Photographs a supplier's slip whose every word is known: a header, and a row for each line of goods. */
export async function photographSlip(
  rows: readonly (readonly string[])[],
  { isRuled = false, tilt = 1.5, print = 'plain', letterHeight = 26, struckOut }: SlipLook = {},
): Promise<string> {
  const pitch = letterHeight * 2.2
  const widths = (rows[0] ?? []).map((_, column) =>
    Math.max(6, ...rows.map((row) => 1 + widthOf(row[column] ?? ''))),
  )
  const edges = [40]
  for (const own of widths) edges.push((edges.at(-1) ?? 0) + own * letterHeight)
  const [width, top] = [(edges.at(-1) ?? 0) + 40, 120]
  const height = top + rows.length * pitch + 40
  const size = letterHeight
  const texts = rows.flatMap((row, index) =>
    row.map((text, column) =>
      printText({
        text,
        x: (edges[column] ?? 0) + 10,
        y: top + (index + 0.7) * pitch,
        size,
        print,
      }),
    ),
  )
  const across = rows.map((_, index) => `M40 ${top + index * pitch}H${width - 40}`)
  const down = edges.map((x) => `M${x} ${top}V${top + rows.length * pitch}`)
  const ruling = `<path d="${[...across, ...down].join('')}" stroke="#333" stroke-width="2"/>`
  const pen =
    struckOut === undefined ? '' : `M44 ${top + (struckOut + 0.6) * pitch}h${width - 100}v1`
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <linearGradient id="shadow"><stop stop-color="#fbf8ee"/><stop offset="1" stop-color="#b9b4a6"/></linearGradient>
    <rect width="100%" height="100%" fill="url(#shadow)"/>${isRuled ? ruling : ''}
    ${printText({ text: '华美服饰送货单', x: 200, y: 70, size, print })}${texts.join('')}
    <path d="${pen}" stroke="#112" stroke-width="3" fill="none"/></svg>`
  return photograph(svg, tilt)
}

/** In letters of Chinese. */
function widthOf(text: string): number {
  return [...text].reduce((sum, letter) => sum + (/[\x20-\x7e]/.test(letter) ? 0.6 : 1), 0)
}

export const SLIP_HEADER = ['款号', '名称', '颜色', '数量', '单价', '金额'] as const

/** Lines of goods as a wholesaler writes them, the same for the same seed. */
export function makeGoods(count: number, seed: number): readonly (readonly string[])[] {
  const random = createRandom(seed)
  return Array.from({ length: count }, () => {
    const quantity = random.between(1, 48)
    const price = random.pick([9.9, 35, 39.5, 58, 66.8, 120, 245])
    return [
      random.pick(['K', 'T', 'W', 'B']) + random.between(100, 9999),
      random.pick(['卫衣', '长裤', '连衣裙', '圆领短袖', '百褶裙', '风衣']),
      random.pick(['红色', '黑色', '米白', '卡其', '藏青']),
      String(quantity),
      String(price),
      String(Number((quantity * price).toFixed(2))),
    ]
  })
}
