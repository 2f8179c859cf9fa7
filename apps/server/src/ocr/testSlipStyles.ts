/** The many ways in which wholesalers write their slips. */

interface Variant {
  readonly colour: string
  readonly size: string
  readonly pieces: number
}

export interface SlipProduct {
  readonly code: string
  readonly name: string
  readonly price: number
  readonly variants: readonly Variant[]
}

type Rows = readonly (readonly (string | number)[])[]

export interface SlipStyle {
  readonly colours?: boolean
  readonly sizes?: readonly string[]
  /** Otherwise any number. */
  readonly pieces?: readonly number[]
  readonly write: (products: readonly SlipProduct[]) => Rows | { readonly pages: readonly Rows[] }
}

export const AMBIGUOUS = 'quantities that only the wholesaler understands'
const LETTERS = ['S', 'M', 'L', 'XL'] as const
const WAISTS = ['25', '26', '27', '28', '29', '30', '31'] as const
const HEIGHTS = ['155', '160', '165', '170', '175'] as const

export const piecesOf = ({ variants }: Pick<SlipProduct, 'variants'>) =>
  variants.reduce((sum, { pieces }) => sum + pieces, 0)
const money = (amount: number) => String(Number(amount.toFixed(2)))
const amountOf = (product: SlipProduct) => money(piecesOf(product) * product.price)
const totalOf = (products: readonly SlipProduct[]) => ({
  pieces: products.reduce((sum, product) => sum + piecesOf(product), 0),
  amount: money(products.reduce((sum, product) => sum + piecesOf(product) * product.price, 0)),
})

/** A row for each colour, a column for each size; the code stands in the first row. */
function sizeTable(
  products: readonly SlipProduct[],
  sizes: readonly string[],
  written: readonly string[] = sizes,
): Rows {
  const total = totalOf(products)
  return [
    ['款号', '颜色', ...written, '数量', '单价', '金额'],
    ...products.flatMap(({ code, price, variants }) => {
      const colours = [...new Set(variants.map(({ colour }) => colour))]
      return colours.map((colour, place) => {
        const own = variants.filter((variant) => variant.colour === colour)
        const pieces = piecesOf({ variants: own })
        return [
          place === 0 ? code : '',
          colour,
          ...sizes.map((size) => own.find((variant) => variant.size === size)?.pieces ?? ''),
          pieces,
          price,
          money(pieces * price),
        ]
      })
    }),
    ['合计', '', ...sizes.map(() => ''), total.pieces, '', total.amount],
  ]
}

/** A row for each variant. */
function list(
  products: readonly SlipProduct[],
  row: (product: SlipProduct, variant: Variant, place: number) => readonly (string | number)[],
): Rows {
  return products.flatMap((product) =>
    product.variants.map((variant, place) => row(product, variant, place)),
  )
}

export const SLIP_STYLES: Readonly<Record<string, SlipStyle>> = {
  'a list with everything': {
    colours: true,
    sizes: LETTERS,
    write: (products) => [
      ['款号', '名称', '颜色', '尺码', '数量', '单价', '金额'],
      ...list(products, ({ code, name, price }, { colour, size, pieces }) => [
        code,
        name,
        colour,
        size,
        pieces,
        price,
        money(pieces * price),
      ]),
      ['合计', '', '', '', totalOf(products).pieces, '', totalOf(products).amount],
    ],
  },
  'trousers by waist': { colours: true, sizes: WAISTS, write: (all) => sizeTable(all, WAISTS) },
  'clothes by height': { colours: true, sizes: HEIGHTS, write: (all) => sizeTable(all, HEIGHTS) },
  'sizes with a word': {
    colours: true,
    sizes: LETTERS,
    write: (all) => sizeTable(all, LETTERS, ['S码', 'M码', 'L码', 'XL码']),
  },
  'sizes without totals of lines': {
    sizes: LETTERS,
    write: (products) => [
      ['货号', ...LETTERS, '单价'],
      ...products.map(({ code, price, variants }) => [
        code,
        ...LETTERS.map((size) => variants.find((own) => own.size === size)?.pieces ?? ''),
        price,
      ]),
    ],
  },
  'numbered lines': {
    write: (products) => [
      ['编号', '品名及规格', '单位', '数量', '单价', '金额'],
      ...products.map((product, place) => [
        place + 1,
        product.code + product.name,
        '件',
        piecesOf(product),
        product.price,
        amountOf(product),
      ]),
    ],
  },
  'prices with a comma': {
    write: (products) => [
      ['款号', '名称', '数量', '单价', '金额'],
      ...products.map((product) => [
        product.code,
        product.name,
        piecesOf(product),
        String(product.price).replace('.', ','),
        Number(amountOf(product)).toLocaleString('en'),
      ]),
    ],
  },
  'colours with their pieces': {
    colours: true,
    write: (products) => [
      ['款号', '名称', '颜色', '数量', '单价', '金额'],
      ...products.map((product) => [
        product.code,
        product.name,
        product.variants.map(({ colour, pieces }) => colour + pieces).join(' '),
        piecesOf(product),
        product.price,
        amountOf(product),
      ]),
    ],
  },
  'colours in a column of another name': {
    colours: true,
    write: (products) => [
      ['款号', '配色明细', '单价', '金额'],
      ...products.map((product) => [
        product.code,
        product.variants.map(({ colour, pieces }) => `${colour}/${pieces}`).join('，'),
        product.price,
        amountOf(product),
      ]),
    ],
  },
  'colours instead of a quantity': {
    colours: true,
    write: (products) => [
      ['货号', '品名', '数量', '单价', '金额'],
      ...products.map((product) => [
        product.code,
        product.name,
        product.variants.map(({ colour, pieces }) => colour + pieces).join(''),
        product.price,
        amountOf(product),
      ]),
    ],
  },
  packs: {
    write: (products) => [
      ['款号', '名称', '数量', '单价', '金额'],
      ...products.map((product, place) => [
        product.code,
        product.name,
        place % 2 === 0 ? `1包(${piecesOf(product)}件)` : `1包×${piecesOf(product)}`,
        product.price,
        amountOf(product),
      ]),
    ],
  },
  'codes above their lines': {
    colours: true,
    sizes: LETTERS,
    write: (products) => [
      ['款号及规格', '数量', '单价', '金额'],
      ...products.flatMap(({ code, price, variants }) => [
        [code, '', '', ''],
        ...variants.map(({ colour, size, pieces }) => [
          `${colour} ${size}`,
          pieces,
          price,
          money(pieces * price),
        ]),
      ]),
    ],
  },
  'ditto marks': {
    colours: true,
    write: (products) => [
      ['款号', '名称', '颜色', '数量', '单价', '金额'],
      ...list(products, ({ code, name, price }, { colour, pieces }, place) => [
        place === 0 ? code : '〃',
        place === 0 ? name : '〃',
        colour,
        pieces,
        place === 0 ? price : '〃',
        money(pieces * price),
      ]),
    ],
  },
  'codes written once': {
    colours: true,
    write: (products) => [
      ['款号', '名称', '颜色', '拿货', '单价', '金额', '吊牌价'],
      ...list(products, ({ code, name, price }, { colour, pieces }, place) => [
        place === 0 ? code : '',
        place === 0 ? name : '',
        colour,
        pieces,
        price,
        money(pieces * price),
        Math.round(price * 4),
      ]),
    ],
  },
  'freight and a discount': {
    write: (products) => [
      ['款号', '名称', '数量', '单价', '金额'],
      ...products.map((product) => [
        product.code,
        product.name,
        piecesOf(product),
        product.price,
        amountOf(product),
      ]),
      ['运费', '', 1, 35, 35],
      ['优惠', '', '', '', 20],
      ['合计', '', totalOf(products).pieces + 1, '', money(Number(totalOf(products).amount) + 15)],
    ],
  },
  'a column of returns': {
    write: (products) => [
      ['款号', '名称', '数量', '退货', '单价', '金额'],
      ...products.map((product, place) => [
        product.code,
        product.name,
        piecesOf(product),
        place === 0 ? 2 : '',
        product.price,
        amountOf(product),
      ]),
    ],
  },
  'ones as mere strokes': {
    sizes: LETTERS,
    pieces: [1, 1, 2, 11],
    write: (products) =>
      sizeTable(products, LETTERS).map((row, place) =>
        place === 0 || place > products.length
          ? row
          : row.map((cell, column) =>
              column > 1 && column < 6 && /^1+$/.test(String(cell))
                ? String(cell).replaceAll('1', '|')
                : cell,
            ),
      ),
  },
  'a sum without a word': {
    write: (products) => [
      ['款号', '名称', '数量', '单价', '金额'],
      ...products.map((product) => [
        product.code,
        product.name,
        piecesOf(product),
        product.price,
        amountOf(product),
      ]),
      ['', '', totalOf(products).pieces, '', totalOf(products).amount],
      ['', '合计', '', '', ''],
    ],
  },
  'a sum for each style': {
    colours: true,
    write: (products) => [
      ['款号', '颜色', '数量', '单价', '金额'],
      ...products.flatMap((product) => [
        ...list([product], ({ code, price }, { colour, pieces }, place) => [
          place === 0 ? code : '',
          colour,
          pieces,
          price,
          money(pieces * price),
        ]),
        ['小计', '', piecesOf(product), '', amountOf(product)],
      ]),
    ],
  },
  remarks: {
    write: (products) => [
      ['序号', '款号', '品名', '数量', '进价', '材质', '备注'],
      ...products.map((product, place) => [
        place + 1,
        product.code,
        product.name,
        piecesOf(product),
        product.price,
        '纯棉',
        place === 1 ? '欠2件' : '',
      ]),
      ['', '谢谢惠顾', '', '', '', '', ''],
    ],
  },
  'names without codes': {
    colours: true,
    write: (products) => [
      ['品名', '颜色', '数量', '单价', '金额'],
      ...list(products, ({ name, price }, { colour, pieces }) => [
        name,
        colour,
        pieces,
        price,
        money(pieces * price),
      ]),
    ],
  },
  'two tables side by side': {
    write: (products) => {
      const header = ['款号', '数量', '单价', '金额']
      const cells = products.map((product) => [
        product.code,
        piecesOf(product),
        product.price,
        amountOf(product),
      ])
      const half = Math.ceil(cells.length / 2)
      return [
        [...header, ...header],
        ...cells
          .slice(0, half)
          .map((left, place) => [...left, ...(cells[half + place] ?? ['', '', '', ''])]),
      ]
    },
  },
  'two pages': {
    colours: true,
    write: (products) => {
      const header = ['款号', '颜色', '数量', '单价', '金额']
      const rows = list(products, ({ code, price }, { colour, pieces }, place) => [
        place === 0 ? code : '',
        colour,
        pieces,
        price,
        money(pieces * price),
      ])
      const half = Math.ceil(rows.length / 2)
      const total = totalOf(products)
      return {
        pages: [
          [header, ...rows.slice(0, half), ['', '共2页', '', '', '']],
          [header, ...rows.slice(half), ['总计', '', total.pieces, '', total.amount]],
        ],
      }
    },
  },
  [AMBIGUOUS]: {
    write: (products) => [
      ['款号', '名称', '数量', '单价', '金额'],
      ...products.map((product, place) => [
        product.code,
        product.name,
        place === 0 ? '3手' : piecesOf(product),
        place === 1 ? `${product.price}/${product.price + 3}` : product.price,
        amountOf(product),
      ]),
    ],
  },
  'raised decimals without sums': {
    write: (products) => [
      ['款号', '数量', '单价'],
      ...products.map((product) => [
        product.code,
        piecesOf(product),
        String(product.price).replace(/\.(\d)$/, (_, digit) => '⁰¹²³⁴⁵⁶⁷⁸⁹'[Number(digit)] ?? ''),
      ]),
    ],
  },
  'strokes without sums': {
    colours: true,
    sizes: LETTERS,
    pieces: [1, 1, 2, 11],
    write: (products) => [
      ['款号', '颜色', ...LETTERS, '单价'],
      ...products.flatMap(({ code, price, variants }) =>
        [...new Set(variants.map(({ colour }) => colour))].map((colour, place) => [
          place === 0 ? code : '',
          colour,
          ...LETTERS.map((size) => {
            const own = variants.find((each) => each.colour === colour && each.size === size)
            return String(own?.pieces ?? '').replaceAll('1', '|')
          }),
          place === 0 ? price : '',
        ]),
      ),
    ],
  },
  'a column for each colour': {
    colours: true,
    write: (products) => {
      const colours = [
        ...new Set(products.flatMap((product) => product.variants.map((own) => own.colour))),
      ]
      return [
        ['款号', ...colours, '单价'],
        ...products.map(({ code, price, variants }) => [
          code,
          ...colours.map((colour) => variants.find((own) => own.colour === colour)?.pieces ?? ''),
          price,
        ]),
      ]
    },
  },
}
