import type { Measurement } from '../../../../tools/bench'
import { addExistingProductToItems } from './adding/addProduct'
import { buildCartAddRequest, type CartAddOptions, type CartAddProduct } from './adding/request'
import type { CartItem, CartSku } from './line'
import { applyUpdateSkuQuantity } from './spec/matrixEdits'

const LINES = 200
const COLORS = 5
const SIZES = 8
const RUNS = 300
const NO_ATTRIBUTES = { globalColors: [], globalSizes: [] }

/** The lines of a big order: everything that a tap, a scan or a key sets off must fit into a frame. */
export async function measure(): Promise<readonly Measurement[]> {
  const products = Array.from({ length: LINES }, (_, index) => productOf(index))
  const cart = products.reduce<readonly CartItem[]>((lines, product) => add(lines, product), [])
  const newProduct = productOf(LINES)
  const [line] = cart
  const [known] = products
  if (!line || !known || cart.length !== LINES) throw new Error('the cart has lost lines')
  const colors = Array.from({ length: COLORS }, (_, index) => `color-${index}`)
  return [
    measureRuns('a new product', 4, () => add(cart, newProduct).length, LINES + 1),
    measureRuns('a scan of a product that it has', 4, () => add(cart, known).length, LINES),
    measureRuns(
      'a quantity typed into a cell of a line',
      1,
      (run) => {
        const edited = { ...line }
        applyUpdateSkuQuantity(edited, colors[run % COLORS] ?? '', 'size-0', run + 2)
        return edited.quantity === line.quantity ? 0 : 1
      },
      1,
    ),
  ]
}

function add(lines: readonly CartItem[], product: CartAddProduct): readonly CartItem[] {
  const options: CartAddOptions = { tagOcrHint: { colorName: '颜色1', sizeName: '尺码1' } }
  const scene = 'sales'
  const { payload, attributes, hint } = buildCartAddRequest({
    scene,
    lines,
    product,
    options,
    attributes: NO_ATTRIBUTES,
  })
  return addExistingProductToItems(lines, scene, payload, attributes, hint).items
}

function measureRuns(
  what: string,
  wanted: number,
  act: (run: number) => number,
  expected: number,
): Measurement {
  const times = Array.from({ length: RUNS }, (_, run) => {
    const start = performance.now()
    const outcome = act(run)
    const time = performance.now() - start
    if (outcome !== expected) throw new Error(`${what}: ${outcome} instead of ${expected}`)
    return time
  }).sort((a, b) => a - b)
  return {
    what: `${what}, in a cart of ${LINES} lines of ${COLORS} × ${SIZES} cells, ms`,
    value: times[RUNS / 2] ?? Number.NaN,
    wanted,
    details: `fastest of ${RUNS} runs ${times[0]?.toFixed(2)} ms, slowest ${times.at(-1)?.toFixed(1)} ms`,
  }
}

function productOf(index: number): CartAddProduct {
  const skus = Array.from({ length: COLORS * SIZES }, (_, cell): CartSku => {
    const color = cell % COLORS
    const size = Math.floor(cell / COLORS)
    return {
      id: `sku-${index}-${cell}`,
      colorId: `color-${color}`,
      colorName: `颜色${color}`,
      sizeId: `size-${size}`,
      sizeName: `尺码${size}`,
      retailPrice: 99,
      costPrice: 40,
      inventory: 3,
    }
  })
  return {
    productBusinessId: `product-${index}`,
    productCode: `K${index}`,
    specMode: 'multi',
    retailPrice: 99,
    skus,
  }
}
