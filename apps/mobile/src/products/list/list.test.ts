/*
 * Checks the logic behind the list without drawing a screen: which refreshes a returning user sets
 * off, how the choice of products changes, and what texts and tones a row gets. Most of it calls
 * plain functions and compares results. The waiting intent is the exception, as it lives in a
 * module and is cleared through the session caches.
 */
import { describe, expect, it, test, vi } from 'vitest'
import { clearSessionScopedInMemoryCaches } from '../../services/session/sessionCaches'
import { initialBatchModeState, productBatchModeReducer as reduce } from './batchMode'
import { formatStatusChipLabel, normalizeStatus } from './filters'
import {
  applyLeaveIntent,
  peekProductListLeaveIntent,
  setProductListLeaveIntent,
} from './leaveIntent'
import { describeStock, describeStockInPacks, formatProductSpecLabel } from './rowTexts'

describe('who comes back to the list', () => {
  // One log for the cases below, so that the order of the calls is checked and not just their
  // presence. Each case empties it first.
  const told: string[] = []
  const refreshes = {
    syncProductRow: (id: string) => told.push(`row ${id}`),
    // `void` drops the new length that push returns, as the promise must carry no value.
    reloadFromStartWithAnchor: async (anchor: number) => void told.push(`reload to ${anchor}`),
    refreshProducts: () => told.push('all'),
    onEditReturn: (id: string) => told.push(`edited ${id}`),
    onCreateReturn: (id: string) => told.push(`created ${id}`),
    onReloadComplete: (anchor: number) => told.push(`scroll to ${anchor}`),
  }
  it.each([
    [{ kind: 'browse' } as const, []],
    [{ kind: 'edit', productBusinessId: 'p' } as const, ['edited p', 'row p']],
    [{ kind: 'create', productBusinessId: 'p' } as const, ['created p', 'all']],
    [{ kind: 'delete', anchorIndex: 0 } as const, ['reload to 0', 'scroll to 0']],
  ])('after %j finds as much of it read anew as has changed', async (intent, expected) => {
    told.length = 0
    applyLeaveIntent(intent, refreshes)
    // applyLeaveIntent returns before the reload has ended and hands back no promise, so the
    // scroll entry arrives later and has to be waited for.
    await vi.waitFor(() => expect(told).toEqual(expected))
  })

  it('is somebody else after a sign-out, to whom nothing is told', async () => {
    setProductListLeaveIntent({ kind: 'edit', productBusinessId: 'p' })
    // This reaches the intent because its module registers a reset function when it is loaded.
    await clearSessionScopedInMemoryCaches()
    expect(peekProductListLeaveIntent()).toBeUndefined()
  })
})

test('the choice of products is empty whenever it begins or ends', () => {
  const begun = reduce(initialBatchModeState(), { type: 'toggleBatchMode' })
  // The second 'a' takes back the first, which leaves 'b'. That `begun` is still empty afterwards
  // shows that the reducer copies the set.
  const chosen = ['a', 'b', 'a'].reduce(
    (state, id) => reduce(state, { type: 'toggleSelection', id }),
    begun,
  )
  expect([...chosen.selected]).toEqual(['b'])
  expect(begun.selected.size).toBe(0)
  const ended = reduce(chosen, { type: 'toggleBatchMode' })
  expect(ended).toEqual(initialBatchModeState())
  // toBe asks for the very same object here, where toEqual above compares contents.
  expect(reduce(ended, { type: 'setUpdating', updating: false })).toBe(ended)
})

describe('the stock of a row', () => {
  // 10 in and 12 out leave -2, which gets the tone `short`. In the last case the same -2 is masked
  // and the tone is `stock`, so the colour tells no more than the text.
  const summary = { totalInventory: -2, totalIn: 10, totalOut: 12 }
  const ready = { kind: 'ready', summary } as const
  const seesAll = { canViewPurchaseData: true, canViewSensitiveInventory: true }
  it.each([
    { row: { kind: 'pending' } as const, rights: seesAll, shown: '进- 出- 存-', tone: 'stock' },
    { row: ready, rights: seesAll, shown: '进10 出12 存-2', tone: 'short' },
    {
      row: ready,
      rights: { canViewPurchaseData: false, canViewSensitiveInventory: false },
      shown: '存****',
      tone: 'stock',
    },
  ])('reads $shown', ({ row, rights, shown, tone }) => {
    const figures = describeStock(row, rights)
    expect(figures.map(({ label, text }) => label + text).join(' ')).toBe(shown)
    expect(figures.at(-1)?.tone).toBe(tone)
  })

  it('is told in packs, the rest of one below, to those who may see it', () => {
    // 14 pieces at 6 to a pack are 2 packs with 2 left over, hence the two lines.
    const row = { kind: 'ready', summary: { ...summary, totalInventory: 14 } } as const
    const pack = { isPackPrice: false, packRatio: 6, packUnitName: null }
    expect(describeStockInPacks(row, pack, true)).toBe('(=2盒\n+2个)')
    expect(describeStockInPacks(row, pack, false)).toBeUndefined()
  })
})

it('says how many colours and sizes a product has, where that is known', () => {
  expect([
    formatProductSpecLabel('single', 5),
    formatProductSpecLabel('multi', 0),
    formatProductSpecLabel('multi', 3),
  ]).toEqual(['单规格', '多规格', '3 规格'])
})

it('takes any other status for none', () => {
  // map also passes an index and the array, which normalizeStatus ignores. The empty list gives
  // undefined as its first entry and so no status.
  expect(['active', ['inactive'], '', []].map(normalizeStatus)).toEqual([
    'active',
    'inactive',
    undefined,
    undefined,
  ])
  // Zero is a known count and is shown; undefined would leave the label bare.
  expect(formatStatusChipLabel('全部', 0)).toBe('全部 (0)')
})
