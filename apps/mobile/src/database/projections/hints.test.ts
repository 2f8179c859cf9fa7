/*
 * Runs the hint store against a Map in place of the device's storage and checks which scopes it
 * gives back for a meta id. Receipts form or break a chain such as m0, m1, m2, and reading at one
 * of these ids must answer with the scopes or with null. `openStore` gives each test its own
 * texts, events and failure switch, so that no state passes between tests. Further tests fill the
 * byte budget exactly, put unreadable text into the storage and let a write fail.
 */
import { describe, expect, it } from 'vitest'
import type { ProjectionHintScope } from './engine/types'
import { PROJECTION_HINT_MAX_BYTES, type ProjectionHintReceipt } from './hintDocument'
import { createProjectionHintStore, PROJECTION_HINT_KEYS } from './hints'

const KEY = PROJECTION_HINT_KEYS.inventory

function openStore() {
  const texts = new Map<string, string>()
  const events: Readonly<Record<string, unknown>>[] = []
  // An object rather than a plain boolean, so that a test can switch failures on and off after the
  // store has been created.
  const failing = { set: false }
  const store = createProjectionHintStore({
    storage: {
      get: async (key) => texts.get(key) ?? null,
      set: async (key, text) => {
        if (failing.set) throw new Error('disk full')
        texts.set(key, text)
      },
      remove: async (key) => void texts.delete(key),
    },
    warn: () => {},
    recordSessionDiagnostic: (event, fields) => events.push({ event, ...fields }),
  })
  const read = (metaId: string, tenantId = 't', projectionVersion = 1) =>
    store.readProjectionHints({ kind: 'inventory', tenantId, metaId, projectionVersion })
  return { store, texts, events, failing, read }
}

const sku = (id: string): ProjectionHintScope => ({ type: 'sku', id })

/**
 * By default the projection was not ready before, so the receipt has to continue an entry;
 * `previousReady: true` begins one.
 */
function receipt(
  previousMetaId: string,
  metaId: string,
  scopes: readonly ProjectionHintScope[],
  rest: Partial<ProjectionHintReceipt> = {},
): ProjectionHintReceipt {
  return {
    kind: 'inventory',
    tenantId: 't',
    previousMetaId,
    metaId,
    scopes,
    projectionVersion: 1,
    previousReady: false,
    ...rest,
  }
}

describe('hints name everything that changed since the projection was ready', () => {
  it('joins commits that follow each other, each scope once', async () => {
    const { store, read } = openStore()
    const first = receipt('m0', 'm1', [sku('a'), sku('b')], { previousReady: true })
    // Both receipts go into one document in the order given, so the second finds the `to` that the
    // first has just set. Its repeated b is left out.
    await store.recordProjectionHints([first, receipt('m1', 'm2', [sku('b'), sku('c')])])
    expect(await read('m2')).toEqual([sku('a'), sku('b'), sku('c')])
    // The entry now leads to m2 only; the state in between can no longer be read.
    expect(await read('m1')).toBeNull()
    expect(await read('m2', 't', 2)).toBeNull()
  })

  it('forgets older scopes once the projection was ready again', async () => {
    const { store, read } = openStore()
    await store.recordProjectionHints([receipt('m0', 'm1', [sku('a')], { previousReady: true })])
    // m1 to m2 is missing, but that is no gap here: the projection was ready at m2, so whatever
    // came before is already in its figures.
    await store.recordProjectionHints([receipt('m2', 'm3', [sku('b')], { previousReady: true })])
    expect(await read('m3')).toEqual([sku('b')])
  })

  it.each([
    { gap: 'a commit that left no hint', later: receipt('m2', 'm3', [sku('b')]) },
    { gap: 'another version', later: receipt('m1', 'm3', [sku('b')], { projectionVersion: 2 }) },
    { gap: 'a full rebuild', later: receipt('m1', 'm3', [sku('b')], { fullRebuild: true }) },
    { gap: 'a commit without scopes', later: receipt('m1', 'm3', []) },
    {
      gap: 'a scope of the other kind',
      later: receipt('m1', 'm3', [
        { type: 'partner', shopId: 's', partnerType: 'customer', id: 'c' },
      ]),
    },
  ])('drops the tenant after $gap', async ({ later }) => {
    const { store, read } = openStore()
    await store.recordProjectionHints([receipt('m0', 'm1', [sku('a')], { previousReady: true })])
    await store.recordProjectionHints([later])
    expect(await read('m3')).toBeNull()
    // The old entry must be gone as well. If it stayed, m1 would still find its scopes.
    expect(await read('m1')).toBeNull()
  })

  it('is removed by the state that it leads to, and by no other', async () => {
    const { store, texts, read } = openStore()
    await store.recordProjectionHints([receipt('m0', 'm1', [sku('a')], { previousReady: true })])
    // m0 is where the entry begins, not where it leads, so this must leave it in place.
    await store.acknowledgeProjectionHints({ kind: 'inventory', tenantId: 't', metaId: 'm0' })
    expect(await read('m1')).toEqual([sku('a')])
    await store.acknowledgeProjectionHints({ kind: 'inventory', tenantId: 't', metaId: 'm1' })
    expect(await read('m1')).toBeNull()
    // Acknowledging removes the tenant but still stores a document without tenants; only clearing
    // removes the key itself.
    await store.clearProjectionHints()
    expect(texts.size).toBe(0)
  })
})

it('fills the byte budget to the last byte and drops only the tenant that exceeds it', async () => {
  const { store, texts, events, read } = openStore()
  const ready = { previousReady: true }
  // Characters of several bytes in both the id and the tenant show that bytes are counted, not
  // string length.
  await store.recordProjectionHints([
    receipt('m0', 'm1', [sku('店😀')], { ...ready, tenantId: '别家' }),
  ])
  await store.recordProjectionHints([receipt('m0', 'm1', [sku('')], ready)])
  // What the budget leaves. An x is one byte and needs no escaping in JSON, so each one added to
  // the id makes the document one byte longer.
  const room = PROJECTION_HINT_MAX_BYTES - Buffer.byteLength(texts.get(KEY) ?? '')

  await store.recordProjectionHints([receipt('m0', 'm1', [sku('x'.repeat(room))], ready)])
  expect(Buffer.byteLength(texts.get(KEY) ?? '')).toBe(PROJECTION_HINT_MAX_BYTES)
  expect(await read('m1')).toHaveLength(1)

  // One byte more than fits. The very first scope goes over, hence no retained scopes, and the
  // other tenant's entry has to survive.
  await store.recordProjectionHints([receipt('m0', 'm1', [sku('x'.repeat(room + 1))], ready)])
  expect(events.at(-1)).toMatchObject({
    event: 'projection.hints_discarded',
    reason: 'byte_budget_exceeded',
    bytes: PROJECTION_HINT_MAX_BYTES + 1,
    retainedScopes: 0,
  })
  expect(await read('m1')).toBeNull()
  expect(await read('m1', '别家')).toEqual([sku('店😀')])
})

describe('a fault of the storage never reaches the sale', () => {
  // The last text consists of spaces only and is refused for its size before it is parsed.
  it.each([
    ['no JSON', '{'],
    ['another version', '{"version":3,"tenants":{}}'],
    ['a field too many', '{"version":2,"tenants":{},"x":1}'],
    ['too long', ' '.repeat(PROJECTION_HINT_MAX_BYTES + 1)],
  ])('starts anew over a document with %s', async (_fault, text) => {
    const { store, texts, read } = openStore()
    texts.set(KEY, text)
    expect(await read('m1')).toBeNull()
    // Recording replaces the unreadable document by a new one, where reading alone left it in
    // place.
    await store.recordProjectionHints([receipt('m0', 'm1', [sku('a')], { previousReady: true })])
    expect(await read('m1')).toEqual([sku('a')])
  })

  it('goes on after a write that failed', async () => {
    const { store, events, failing, read } = openStore()
    const change = receipt('m0', 'm1', [sku('a')], { previousReady: true })
    failing.set = true
    await store.recordProjectionHints([change])
    // One failure gives two events: `writeDocument` reports it and throws again, then the queue
    // reports and swallows it, so that the awaited call above doesn't reject.
    expect(events.map(({ event }) => event)).toEqual([
      'projection.hints_storage_write_failed',
      'projection.hints_operation_failed',
    ])
    failing.set = false
    await store.recordProjectionHints([change])
    expect(await read('m1')).toEqual([sku('a')])
  })
})
