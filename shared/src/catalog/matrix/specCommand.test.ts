/*
 * Runs spec commands against small matrices and checks the state that comes back or the code of
 * the refusal. Matrices are built by matrixOf, go in as a multi state and are mostly read back
 * through quantitiesOf, so that expectations are plain records of names and quantities. The helper
 * run serves cases that must succeed and need the whole state; outcome serves those where a
 * refusal may be the right answer. A property test adds random adds and removes, to check rules
 * that hold after each change.
 */
import fc from 'fast-check'
import { describe, expect, it } from 'vitest'
import { createMatrixSkuState, type MatrixSkuState } from './skuState'
import type { SpecAxisChange } from './specAxisChanges'
import {
  applyProductDraftSpecCommand,
  type DealSpecState,
  type ProductDraftSpecCommand,
} from './specCommand'
import { matrixOf, quantitiesOf } from './testMatrix'

const multi = (matrix: MatrixSkuState): DealSpecState => ({ mode: 'multi', matrix })
/**
 * The id defaults to the name, as in matrixOf, so cell keys can be read: 黑 and M meet in 黑__M.
 */
const add = (axis: 'axis1' | 'axis2', name: string, id = name): SpecAxisChange => ({
  op: 'add',
  axis,
  value: { id, name },
})
const remove = (axis: 'axis1' | 'axis2', valueName: string): SpecAxisChange => ({
  op: 'remove',
  axis,
  valueName,
})

function run(state: DealSpecState, command: ProductDraftSpecCommand): DealSpecState {
  const result = applyProductDraftSpecCommand(state, command)
  // Throwing the code makes an unexpected refusal show its reason, not just a mismatch of states.
  if (!result.ok) throw new Error(result.error.code)
  return result.state
}

/** The quantities after the command, or the code of its refusal. */
function outcome(matrix: MatrixSkuState, command: ProductDraftSpecCommand) {
  const result = applyProductDraftSpecCommand(multi(matrix), command)
  if (!result.ok) return result.error.code
  return result.state.mode === 'multi' ? quantitiesOf(result.state.matrix) : result.state
}

describe('adding a colour or size', () => {
  it('gives the other axis a placeholder, whose pieces the first real value takes over', () => {
    const empty = createMatrixSkuState({ policy: 'required' })
    // A cell needs a value on both axes, so the first colour in an empty matrix brings the size
    // 不分码 with it, at 0 pieces.
    expect(outcome(empty, { axisChanges: [add('axis1', '黑')] })).toEqual({ '黑/不分码': 0 })
    const counted = matrixOf({ '黑/不分码': { quantity: 4, entered: 12 } })
    // The size is stored trimmed, and the whole cell moves from 不分码 to M: its 4 pieces and also
    // its entered 12.
    const state = run(multi(counted), { axisChanges: [add('axis2', ' M ', 'M')] })
    expect(state).toMatchObject({
      matrix: { allocations: { 黑__M: { sizeName: 'M', quantity: 4, entered: 12 } } },
    })
  })

  it('keeps a placeholder that is locked or still holds pieces beside real colours', () => {
    const axisChanges = [add('axis1', '白')]
    const locked = matrixOf({ '不分色/M': 3 }, { lockedColorIds: ['不分色'] })
    // Unlocked, a lone 不分色 would hand its 3 pieces to the first real colour; the lock keeps it and
    // 白 starts at 0.
    expect(outcome(locked, { axisChanges })).toEqual({ '不分色/M': 3, '白/M': 0 })
    const counted = matrixOf({ '黑/M': 1, '不分色/M': 3 })
    // 黑 is already a real colour, so 白 does not inherit the 3 pieces, and dropping 不分色 would lose
    // them. With 0 pieces, as in the next case, it goes.
    expect(outcome(counted, { axisChanges })).toEqual({ '黑/M': 1, '不分色/M': 3, '白/M': 0 })
    const unused = matrixOf({ '黑/M': 1, '不分色/M': 0 })
    expect(outcome(unused, { axisChanges })).toEqual({ '黑/M': 1, '白/M': 0 })
  })

  it.each([
    { name: ' 黑 ', id: 'other', code: 'duplicate_value' },
    { name: 'red', id: 'other', code: 'duplicate_value' },
    { name: '  ', id: 'other', code: 'empty_value_name' },
  ])('refuses "$name" beside 黑 and RED', ({ name, id, code }) => {
    // The ids differ from those in the matrix, so only the name can cause the refusal: blanks
    // around it and its case do not make it a new one.
    const matrix = matrixOf({ '黑/M': 1, 'RED/M': 1 })
    expect(outcome(matrix, { axisChanges: [add('axis1', name, id)] })).toBe(code)
  })

  it('never lets two colours share one id, and with it their pieces', () => {
    const rename: SpecAxisChange = { op: 'rename', axis: 'axis1', from: '黑', to: '白' }
    const matrix = matrixOf({ '黑/M': 5 })
    expect(outcome(matrix, { axisChanges: [rename] })).toEqual({ '白/M': 5 })
    // The added colour brings the id 黑, under which the renamed colour began. It must not land on
    // the 5 pieces of 白, so it gets a cell of its own at 0.
    expect(outcome(matrix, { axisChanges: [rename, add('axis1', '黑')] })).toEqual({
      '白/M': 5,
      '黑/M': 0,
    })
    // Here 黑 has not been renamed, so a new name with its id is refused.
    expect(outcome(matrix, { axisChanges: [add('axis1', '墨黑', '黑')] })).toBe('duplicate_value')
  })
})

describe('removing and renaming', () => {
  it('drops the pieces of one size among several, but keeps those of the last colour', () => {
    const matrix = matrixOf({ '黑/S': 1, '黑/M': 2 })
    // The lower-case s finds S, whose 1 piece goes with it because M remains.
    expect(outcome(matrix, { axisChanges: [remove('axis2', 's')] })).toEqual({ '黑/M': 2 })
    // With no colour left, the pieces of each size move to 不分色, so the total stays 3.
    expect(outcome(matrix, { axisChanges: [remove('axis1', '黑')] })).toEqual({
      '不分色/S': 1,
      '不分色/M': 2,
    })
    // The size is a placeholder too, so without 黑 nothing is split any more: the matrix becomes
    // empty and the 2 pieces go.
    const lastReal = matrixOf({ '黑/不分码': 2 })
    expect(run(multi(lastReal), { axisChanges: [remove('axis1', '黑')] })).toMatchObject({
      matrix: { catalog: { colors: [], sizes: [] }, allocations: {} },
    })
  })

  it('refuses locked, unknown and taken names, and leaves nothing half done', () => {
    const matrix = matrixOf({ '黑/M': 1, '白/M': 2 }, { lockedColorIds: ['黑'] })
    // A copy, since a change made in place would alter both sides of the comparison at the end.
    const before = structuredClone(matrix)
    const rename = (from: string, to: string): SpecAxisChange => ({
      op: 'rename',
      axis: 'axis1',
      from,
      to,
    })
    expect(outcome(matrix, { axisChanges: [remove('axis1', '黑')] })).toBe('locked_value')
    expect(outcome(matrix, { axisChanges: [remove('axis1', '红')] })).toBe('value_not_found')
    expect(outcome(matrix, { axisChanges: [rename('白', '黑')] })).toBe('duplicate_value')
    // The add would succeed alone; the failing rename after it refuses the whole command.
    expect(outcome(matrix, { axisChanges: [add('axis1', '红'), rename('白', '')] })).toBe(
      'empty_value_name',
    )
    expect(matrix).toEqual(before)
  })

  it('always leaves a complete matrix in which no piece appeared from nowhere', () => {
    const axis = fc.constantFrom('axis1' as const, 'axis2' as const)
    // So few names make duplicates, removals that hit and clashes with the placeholders frequent.
    const name = fc.constantFrom('黑', '白', 'M', '不分色', '不分码')
    const change = fc.oneof(
      fc.tuple(axis, name).map(([on, value]) => add(on, value)),
      fc.tuple(axis, name).map(([on, value]) => remove(on, value)),
    )
    fc.assert(
      fc.property(fc.array(change, { maxLength: 8 }), (changes) => {
        // Both colours hold pieces, 3 + 4 = 7, which is the bound checked below.
        let matrix = matrixOf({ '黑/M': 3, '不分色/M': 4 })
        for (const axisChange of changes) {
          // One change per command, so that a refused one skips only itself and the rest go on
          // from the last good matrix.
          const result = applyProductDraftSpecCommand(multi(matrix), { axisChanges: [axisChange] })
          if (!result.ok || result.state.mode !== 'multi') continue
          matrix = result.state.matrix
          const { colors, sizes } = matrix.catalog
          // Comparing arrays checks the order as well: colour by colour, sizes within, with no
          // cell absent or left over.
          expect(Object.keys(matrix.allocations)).toEqual(
            colors.flatMap((color) => sizes.map((size) => `${color.id}__${size.id}`)),
          )
          expect(colors.length === 0).toBe(sizes.length === 0)
          // New values start at 0 and removals can only drop pieces, so the total never exceeds
          // the initial 7.
          expect(result.allocatedQuantity).toBeLessThanOrEqual(7)
        }
      }),
    )
  })
})

describe('setting quantities', () => {
  // Three cells only, not the full 2 × 3, which is why each expected list below has three numbers.
  const matrix = matrixOf({ '黑/S': 1, '黑/M': 2, '不分色/不分码': 3 })
  const m5 = { axis1Value: ' 黑', axis2Value: 'm', quantity: 5 }

  // Naming 黑/M with 5 leaves 1 and 3 alone in a patch but sets them to 0 in a replacement. In the
  // last row a blank and an absent value together name 不分色/不分码.
  it.each([
    { kind: 'set_all', quantity: 4, cells: [4, 4, 4] },
    { kind: 'patch_cells', named: [m5], cells: [1, 5, 3] },
    { kind: 'replace_cells', named: [m5], cells: [0, 5, 0] },
    { kind: 'patch_cells', named: [{ axis1Value: ' ', quantity: 9 }], cells: [1, 2, 9] },
  ] as const)('$kind gives $cells', (plan) => {
    const quantityPlan =
      plan.kind === 'set_all'
        ? { kind: plan.kind, quantity: plan.quantity }
        : { kind: plan.kind, cells: plan.named }
    expect(Object.values(outcome(matrix, { quantityPlan }))).toEqual(plan.cells)
  })

  // 2 ** 53 is the first whole number past the safe integers.
  it.each([1.5, -1, 2 ** 53, Number.NaN])('refuses %s pieces', (quantity) => {
    expect(outcome(matrix, { quantityPlan: { kind: 'set_all', quantity } })).toBe(
      'invalid_quantity',
    )
    const cells = [{ ...m5, quantity }]
    expect(outcome(matrix, { quantityPlan: { kind: 'patch_cells', cells } })).toBe(
      'invalid_quantity',
    )
  })

  it('never guesses which cell is meant', () => {
    const patch = (axis1Value: string) =>
      ({ kind: 'patch_cells', cells: [{ ...m5, axis1Value }] }) as const
    // Ids 黑 and c2 carry the same name, and cells are looked up by name, so 黑 with m fits two of
    // them.
    const twins = matrixOf({ '黑/M': 1, 'c2/M': { colorName: '黑' } })
    expect(outcome(twins, { quantityPlan: patch('黑') })).toBe('cell_ambiguous')
    expect(outcome(matrix, { quantityPlan: patch('红') })).toBe('cell_not_found')
  })
})

describe('switching between one quantity and a matrix', () => {
  const single: DealSpecState = { mode: 'single', singleQuantity: 6 }

  it('restores what the other mode held', () => {
    const matrix = matrixOf({ '黑/M': 2 })
    // The stashed 6 becomes the single quantity while the matrix is set aside; the way back swaps
    // them again.
    const toSingle = run(
      { mode: 'multi', matrix, singleQuantityStash: 6 },
      { targetMode: 'single' },
    )
    expect(toSingle).toMatchObject({ mode: 'single', singleQuantity: 6 })
    expect(run(toSingle, { targetMode: 'multi' })).toEqual({
      mode: 'multi',
      matrix,
      singleQuantityStash: 6,
    })
  })

  it('comes first, so that colours and quantities find their mode', () => {
    const axisChanges = [add('axis1', '黑')]
    const code = (state: DealSpecState, command: ProductDraftSpecCommand) => {
      const result = applyProductDraftSpecCommand(state, command)
      return result.ok ? 'ok' : result.error.code
    }
    const setSingle = { kind: 'set_single', quantity: 1 } as const
    expect(code(single, { axisChanges })).toBe('matrix_required')
    expect(code(single, { axisChanges, targetMode: 'multi' })).toBe('ok')
    expect(code(single, { quantityPlan: { kind: 'set_all', quantity: 1 } })).toBe('matrix_required')
    // By the time the quantity is applied the line is already multi, so set_single is refused
    // although it began as single.
    expect(code(single, { quantityPlan: setSingle, targetMode: 'multi' })).toBe('single_required')
  })

  // Each command succeeds step by step but ends in the state it started from: single with 6
  // pieces.
  it.each<ProductDraftSpecCommand>([
    {},
    { targetMode: 'single' },
    { quantityPlan: { kind: 'set_single', quantity: 6 } },
  ])('reports a command without effect: %j', (command) => {
    expect(applyProductDraftSpecCommand(single, command)).toEqual({
      ok: false,
      error: { code: 'no_effect' },
    })
  })
})
