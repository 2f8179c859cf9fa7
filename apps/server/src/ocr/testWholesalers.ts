/** Purchase slips of all styles with what they truly list, and a judge of what was read from them. */

import {
  buildPendingOcrRows,
  getOcrBlockingIssueMessage,
  joinSlipPages,
  type OcrTableData,
  type PendingOcrRow,
  parsePurchaseOcrTable,
} from '@corvane/shared/recognition'
import { createRandom, type Random } from '../seeds/random'
import type { SlipLook } from './testSlip'
import {
  AMBIGUOUS,
  piecesOf,
  SLIP_STYLES,
  type SlipProduct,
  type SlipStyle,
} from './testSlipStyles'

export interface WholesalerSlip {
  readonly name: string
  readonly look: SlipLook
  readonly products: readonly SlipProduct[]
  /** Two of its products can't be read by anybody else. */
  readonly isAmbiguous: boolean
  /** Each page begins with its header. */
  readonly pages: readonly (readonly (readonly string[])[])[]
}

const COLOURS = ['红', '黑', '白', '蓝', '米白', '卡其', '藏青', '杏色']
const LOOKS: readonly SlipLook[] = [
  { isRuled: true, tilt: 1 },
  { print: 'book', tilt: -1.5, letterHeight: 24 },
]

/** Every style twice, with other goods and other letters. */
export function drawWholesalerSlips(): readonly WholesalerSlip[] {
  return Object.entries(SLIP_STYLES).flatMap(([name, style], number) =>
    LOOKS.map((look, turn) => {
      const products = makeProducts(createRandom(number * 10 + turn), style)
      const written = style.write(products)
      const pages = 'pages' in written ? written.pages : [written]
      return {
        name: `${name}, ${look.print ?? 'plain'}`,
        look,
        products,
        isAmbiguous: name === AMBIGUOUS,
        pages: pages.map((rows) => rows.map((row) => row.map(String))),
      }
    }),
  )
}

function makeProducts(
  random: Random,
  { colours, sizes, pieces }: SlipStyle,
): readonly SlipProduct[] {
  const names = random.pickSome(['卫衣', '长裤', '连衣裙', '圆领短袖', '百褶裙', '风衣'], 5)
  return names.map((name, place) => ({
    code: random.pick(['K', 'T', 'W', 'B']) + (random.between(10, 99) * 10 + place),
    name,
    price: random.pick([9.9, 35, 39.5, 58, 66.8, 120, 245]),
    variants: (colours ? random.pickSome(COLOURS, random.between(1, 3)) : ['']).flatMap((colour) =>
      (sizes ? random.pickSome(sizes, random.between(2, 4)) : ['']).map((size) => ({
        colour,
        size,
        pieces: pieces ? random.pick(pieces) : random.between(1, sizes ? 6 : 30),
      })),
    ),
  }))
}

/** The code of a line that can't be bought. */
const LEFT_OUT = /^(?:第\d+行: 数量和单价都无效：)?([A-Z\d]+)(?= |：没有识别到件数)/gm

export type Judgement = 'right' | 'marked' | 'wrong'

export interface JudgedProduct {
  readonly judgement: Judgement
  readonly product: string
  /** Its code, its price and the pieces of each colour and size. */
  readonly cells: readonly { readonly judgement: Judgement; readonly cell: string }[]
}

/** How each product came out. A fault that the user is told of, beside it or above all of them, is marked. */
export function judgeSlip(
  pages: readonly [OcrTableData, ...OcrTableData[]],
  { products }: Pick<WholesalerSlip, 'products'>,
): readonly JudgedProduct[] {
  const parsed = parsePurchaseOcrTable(joinSlipPages(pages))
  const rows = buildPendingOcrRows(parsed, () => '')
  const told = [...parsed.warnings, ...parsed.errors].join('\n')
  const isWholeTold = /单据合计|缺少必需列/.test(told)
  const codeOf = ({ productCode }: PendingOcrRow) => productCode.split('__')[0] ?? ''
  const isNamed = (row: PendingOcrRow, { code, name }: SlipProduct) =>
    [code, code + name, name].includes(codeOf(row))
  const isOf = (row: PendingOcrRow, product: SlipProduct) =>
    isNamed(row, product) ||
    (!products.some((other) => isNamed(row, other)) && isMisread(codeOf(row), product.code))
  const isAsked = (row: PendingOcrRow) =>
    row.issues.length > 0 || getOcrBlockingIssueMessage(row) !== undefined
  const isAskedOrTold = (row: PendingOcrRow) =>
    isWholeTold || isAsked(row) || (codeOf(row) !== '' && told.includes(codeOf(row)))
  const belongs = (row: PendingOcrRow) => products.some((product) => isOf(row, product))
  // Lines whose code was read as quite another, each told of, stand for as many products that seem missing.
  const misread = new Set([
    ...rows.filter((row) => !belongs(row) && isAskedOrTold(row)).map(codeOf),
    ...[...told.matchAll(LEFT_OUT)].map(([, code = '']) => code),
  ])
  for (const code of [...rows.filter(belongs).map(codeOf), ...products.map((own) => own.code)]) {
    misread.delete(code)
  }
  let unnamed = misread.size
  const bought = products.map((product) => {
    const own = rows.filter((row) => isOf(row, product))
    const isRight =
      own.length === 1 &&
      own.every((row) => isNamed(row, product) && describeRow(row) === describe(product))
    const isTold =
      isWholeTold ||
      own.some(isAsked) ||
      [product.code, product.name, ...own.map(codeOf)].some(
        (word) => word !== '' && told.includes(word),
      ) ||
      (own.length === 0 && unnamed-- > 0)
    const judgement: Judgement = isRight ? 'right' : isTold ? 'marked' : 'wrong'
    const read = own.flatMap((row) => cellsOfRow(codeOf(row), row))
    const cells = cellsOf(product).map((cell) => {
      const isSame = read.includes(cell)
      return {
        cell,
        judgement: isSame ? ('right' as const) : isTold ? ('marked' as const) : ('wrong' as const),
      }
    })
    return {
      cells,
      judgement,
      product: `${product.code} ${describe(product)} → ${own.map((row) => `${codeOf(row)} ${describeRow(row)}`).join(' + ')}`,
    }
  })
  // What was never bought is as wrong as what is missing.
  const strangers = rows
    .filter((row) => !belongs(row))
    .map((row) => ({
      judgement: isAskedOrTold(row) ? ('marked' as const) : ('wrong' as const),
      cells: [],
      product: `nothing → ${row.productCode} ${describeRow(row)}`,
    }))
  return [...bought, ...strangers]
}

function cellsOf({ code, price, variants }: SlipProduct): readonly string[] {
  return [
    code,
    `¥${price}`,
    ...variants.map((own) => `${own.colour}${own.size} ${own.pieces}`.trim()),
  ]
}

function cellsOfRow(code: string, row: PendingOcrRow): readonly string[] {
  const { quantity, unitPrice, skuBreakdown } = row
  const prices = [unitPrice, ...skuBreakdown.map((line) => line.unitPrice)]
  const price = prices.every((own) => own === prices[0]) ? [`¥${prices[0]}`] : []
  const pieces = skuBreakdown.map((line) =>
    `${line.colorName}${line.sizeName}`.replace(/不分[色码]/g, '').concat(` ${line.quantity}`),
  )
  return [code, ...price, ...(pieces.length > 0 ? pieces : [String(quantity)])]
}

/** Up to two letters are others, or missing. */
function isMisread(read: string, code: string): boolean {
  const [short, long] = [read, code].sort((a, b) => a.length - b.length)
  if (!short || !long || long.length - short.length > 2) return false
  let row = Array.from({ length: long.length + 1 }, (_, place) => place)
  for (const letter of short) {
    const next = [(row[0] ?? 0) + 1]
    for (const [place, other] of [...long].entries()) {
      next.push(
        Math.min(
          (row[place + 1] ?? 0) + 1,
          (next[place] ?? 0) + 1,
          (row[place] ?? 0) + (letter === other ? 0 : 1),
        ),
      )
    }
    row = next
  }
  return (row.at(-1) ?? 0) <= 2
}

function describe(product: SlipProduct): string {
  const { variants, price } = product
  const isPlain = variants.every(({ colour, size }) => colour === '' && size === '')
  const pieces = isPlain ? [] : variants.map((own) => own.colour + own.size + own.pieces)
  return [piecesOf(product), `¥${price}`, ...pieces.sort()].join(' ')
}

function describeRow({ quantity, unitPrice, skuBreakdown }: PendingOcrRow): string {
  const pieces = skuBreakdown.map((line) =>
    [line.colorName, line.sizeName, line.quantity].join('').replace(/不分[色码]/g, ''),
  )
  const prices = new Set([unitPrice, ...skuBreakdown.map((line) => line.unitPrice)])
  return [quantity, ...[...prices].map((price) => `¥${price}`), ...pieces.sort()].join(' ')
}
