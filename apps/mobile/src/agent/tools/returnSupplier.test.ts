/*
 * Drives the supplier lookup of a purchase return with a search that answers from a fixed list.
 * `named` numbers the suppliers from 1 in the order given, so the ids in the expectations are
 * positions in that list. `ask` always looks for abc服饰 in a return that isn't locked, and a second
 * argument plays the user's choice.
 */
import { describe, expect, it, vi } from 'vitest'
import { MOST_SUPPLIERS, resolvePurchaseReturnSupplier } from './returnSupplier'
import { commandToToolResult } from './toolResults'

const named = (...names: readonly string[]) =>
  names.map((name, index) => ({ id: `${index + 1}`, name }))

const ask = (found: ReturnType<typeof named>, selection?: { readonly id: string }) =>
  resolvePurchaseReturnSupplier(
    { locked: false, search: async () => found },
    { name: 'abc服饰' },
    { canCommit: () => true, selection },
  )

/**
 * Full-width letters and a space at the end: NFKC, trimming and lower case turn it into abc服饰.
 */
const EXACT = 'ＡＢＣ服饰 '
const full = named(EXACT, ...Array.from({ length: MOST_SUPPLIERS - 1 }, (_, at) => `服饰${at}`))

describe('the supplier of a return', () => {
  it('is taken by his exact name, however it is typed', async () => {
    expect(await ask(named('abc服饰二店', EXACT))).toMatchObject({
      effect: { supplier: { id: '2' } },
    })
  })

  // Where a name fits, the options are those that fit; where none does, they are all that were
  // found.
  it.each([
    ['nobody is called so', named('abc服饰二店', '服饰'), ['1', '2']],
    ['two are called so', named('abc服饰', '服饰', 'ABC服饰'), ['1', '3']],
    ['there may be more than were found', full, ['1']],
  ])('is asked for when %s', async (_case, found, ids) => {
    const invocation = { toolName: 'resolvePurchaseReturnSupplier', baseParams: {} } as const
    const result = commandToToolResult(invocation, await ask(found))
    expect(result).toMatchObject({
      needsLocalDecision: { title: '请选择已有供应商', options: ids.map((id) => ({ id })) },
    })
  })

  it('is looked up again after the choice, and never changes on a return of his own goods', async () => {
    expect(await ask(named('服饰'), { id: '1' })).toMatchObject({
      effect: { supplier: { id: '1' } },
    })
    // Id 9 isn't among those found now, so the earlier choice is refused, not replaced.
    expect(await ask(named('服饰'), { id: '9' })).toEqual({
      ok: false,
      error: 'supplier_candidate_stale',
    })
    const search = vi.fn()
    const locked = await resolvePurchaseReturnSupplier({ locked: true, search }, { name: '服饰' })
    expect(locked).toEqual({ ok: false, error: 'supplier_locked' })
    expect(search).not.toHaveBeenCalled()
  })
})
