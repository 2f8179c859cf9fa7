/*
 * Checks the two halves of a snapshot: what the registered fields let through to their setters,
 * and what finalizing accepts. The field tests register on an empty bundle, call the handlers by
 * target and look at the calls of the mocks. The finalizing tests start from the small valid
 * bundle of `screen()`, spoil one thing and expect the error by its name. The last one compares
 * ids of snapshots that differ in one respect.
 */
import { describe, expect, it, vi } from 'vitest'
import { createEmptySnapshotBundle, finalizeSnapshotWithTools } from './bundle'
import {
  registerInputField,
  registerMatrixCellInputs,
  registerNumericInputField,
  registerPriceInputField,
  registerStringInputField,
  registerTapButton,
  slugifyOperableSegment,
} from './operables'

const INVALID = { ok: false, error: 'invalid_value' }

it('takes only what a field can hold, and leaves a price alone that nobody named', () => {
  const bundle = createEmptySnapshotBundle({})
  const [number, price, text] = [vi.fn(), vi.fn(), vi.fn()]
  registerNumericInputField(bundle, 'form/packRatio', '每包件数', null, number)
  registerPriceInputField(bundle, 'form/price', '售价', 9, price)
  registerStringInputField(bundle, 'document/remark', '备注', '', text)
  const { setValue } = bundle.handlers
  // `Number` would turn several of these into valid amounts: blanks into 0, '0x10' into 16, `true`
  // into 1. The field has to refuse them before that.
  const refused = [
    ...['  ', '2件', '0x10', true].map((value) => setValue['form/packRatio']?.(value)),
    ...[100000000000, -0.01, 'ten', true].map((value) => setValue['form/price']?.(value)),
  ]
  expect(refused).toEqual(refused.map(() => INVALID))
  // A blank price is no error, unlike a blank number: it answers nothing and calls no setter.
  expect(setValue['form/price']?.('  ')).toBeUndefined()
  // Has to stand before the valid values below, as the mocks gather their calls.
  expect([number, price].flatMap(({ mock }) => mock.calls)).toEqual([])

  // Text around a number is trimmed, 0 is a price, and a number given to a text field arrives as
  // text.
  setValue['form/packRatio']?.(' 12 ')
  setValue['form/price']?.('12.5')
  setValue['form/price']?.(0)
  setValue['document/remark']?.(12)
  expect([number, price, text].map(({ mock }) => mock.calls)).toEqual([
    [[12]],
    [[12.5], [0]],
    [['12']],
  ])
})

it('offers of a cell what can be changed, with whole quantities only', () => {
  const bundle = createEmptySnapshotBundle({})
  const onSetQuantity = vi.fn()
  // The line's id is encoded in the target, so that its slash doesn't split the path; `lineRef`
  // has it decoded, as `a/b`.
  registerMatrixCellInputs(bundle, 'cart/lines/a%2Fb/红_M', '红/M', { quantity: 2, onSetQuantity })
  expect(bundle.operables).toEqual([
    {
      targetRef: 'cart/lines/a%2Fb/红_M/qty',
      type: 'input',
      label: '红/M 数量',
      aliases: ['红/M 件数'],
      value: 2,
      lineRef: 'a/b',
    },
  ])
  const set = bundle.handlers.setValue['cart/lines/a%2Fb/红_M/qty']
  // 2 ** 53 is whole, but one above the largest safe integer.
  expect([2.5, -1, 2 ** 53].map((quantity) => set?.(quantity))).toEqual([INVALID, INVALID, INVALID])
  set?.('3')
  expect(onSetQuantity.mock.calls).toEqual([[3]])
})

it.each([
  [' 盒 装 ', '盒_装'],
  ['  ', '_'],
])('makes a part of a target of the name "%s"', (name, segment) => {
  expect(slugifyOperableSegment(name)).toBe(segment)
})

describe('a screen that describes itself wrongly', () => {
  const tool = async () => ({ ok: true }) as const

  it.each([
    [
      'orphan_or_mismatched_tap_handler:gone',
      (bundle: ReturnType<typeof screen>) => {
        // A handler whose operable doesn't exist.
        bundle.handlers.tap.gone = vi.fn()
      },
    ],
    [
      'missing_operable_handler:toString',
      ({ operables }: ReturnType<typeof screen>) => {
        // Every object inherits a `toString`, so a plain lookup would find a handler here; only
        // the bundle's own handlers may count.
        operables.push({ targetRef: 'toString', type: 'button', label: '客户' })
      },
    ],
    [
      'duplicate_or_empty_target_ref:document/remark',
      (bundle: ReturnType<typeof screen>) => {
        // `screen()` has registered this target already.
        registerInputField(bundle, 'document/remark', '备注', '', vi.fn())
      },
    ],
  ])('is refused: %s', (message, spoil) => {
    // A fresh bundle for each row, since `spoil` changes it in place.
    const bundle = screen()
    spoil(bundle)
    expect(() => finalizeSnapshotWithTools(bundle, 'sales', [])).toThrow(message)
  })

  it('is refused for tools without a handler, and for handlers of tools that it keeps to itself', () => {
    const { handlers, ...bundle } = screen()
    // Has a handler for the tool, so the next two cases fail only by what is declared and by which
    // screen it is.
    const armed = { ...bundle, handlers: { ...handlers, invoke: { changeSalePrices: tool } } }
    expect(() => finalizeSnapshotWithTools(screen(), 'sales', ['changeSalePrices'])).toThrow(
      'missing_tool_handler:changeSalePrices',
    )
    expect(() => finalizeSnapshotWithTools(armed, 'sales', [])).toThrow(
      'undeclared_tool_handler:changeSalePrices',
    )
    expect(() => finalizeSnapshotWithTools(armed, 'purchase', ['changeSalePrices'])).toThrow(
      'tool_not_allowed_on_screen:purchase:changeSalePrices',
    )
  })
})

it('changes the id of a snapshot with what is on the screen and with what only the device knows', () => {
  // The first and the last are built alike, so four snapshots give three ids. Their mocks are
  // different functions, which must not change the id.
  const ids = [
    finalizeSnapshotWithTools(screen(), 'sales', []),
    finalizeSnapshotWithTools(screen('王五'), 'sales', []),
    finalizeSnapshotWithTools(screen(), 'sales', [], { stock: 3 }),
    finalizeSnapshotWithTools(screen(), 'sales', []),
  ].map(({ snapshotId }) => snapshotId)
  expect(ids[0]).toMatch(/^sa1_[0-9a-f]{8}$/)
  expect(new Set(ids).size).toBe(3)
  expect(ids[3]).toBe(ids[0])
})

/**
 * Builds anew at each call, so tests may change what they get.
 */
function screen(customer = '散客') {
  const bundle = createEmptySnapshotBundle({ productLines: [] })
  registerTapButton(bundle, 'header/customer', '选择客户', vi.fn(), { value: customer })
  registerStringInputField(bundle, 'document/remark', '备注', '', vi.fn())
  return bundle
}
