/*
 * Checks how clashes between local rows and pulled ones are found, and which conflict shapes the
 * schema lets through. Small local helpers fill in the fixed part of each input, so a case shows
 * just the fields that decide it. Conflicts made by the code are fed back into the schema, which
 * ties the builders to the format that parsing accepts. The tests work on plain objects and share
 * no changing state.
 */
import { describe, expect, it } from 'vitest'
import {
  buildRejectedMutationConflict,
  conflictSchema,
  detectSequenceConflict,
  detectUniqueConstraintConflict,
  getUniqueFieldsForTable,
  parseConflicts,
  safeParseConflicts,
} from './conflicts'

/**
 * The literal type is needed: as a plain string, `field` wouldn't fit the two names that an entity
 * key may use.
 */
const entityKey = { field: 'bill_no', value: 'SAL-1' } as const

describe('a pulled version of a document', () => {
  // The pulled row has id `server` and sequence 2, so a local row is a rival when it has sequence
  // 2 under another id.
  const detect = (...localRecords: Record<string, unknown>[]) =>
    detectSequenceConflict({
      table: 'sales_orders',
      entityKey,
      localRecords,
      incomingRecord: { id: 'server', sequence: 2 },
      serverMaxSequence: 2,
      serverLatestRecord: null,
    })
  const unpushed = { id: 'local', sequence: 2, _status: 'created' }

  it('clashes with an unpushed version of the same number', () => {
    // The row with sequence 1 is unpushed too and stands first, so the search has to go by number
    // and not by state alone.
    const conflict = detect({ id: 'local-1', sequence: 1, _status: 'created' }, unpushed)
    expect(conflict).toEqual({
      type: 'sequence_conflict',
      table: 'sales_orders',
      entityType: 'order',
      entityKey,
      recordId: 'server',
      localSequence: 2,
      serverMaxSequence: 2,
      localRecord: unpushed,
      serverLatestRecord: null,
    })
    // Parsing drops unknown keys, so equality also shows that the detector adds none that the
    // schema lacks.
    expect(parseConflicts([conflict])).toEqual([conflict])
  })

  // The first case falls out by its id, the second because a missing `_status` doesn't count as
  // unpushed. In the third the search stops at the synced row, so the unpushed one behind it isn't
  // looked at; the other way round they would clash.
  it.each([
    ['itself', [{ ...unpushed, id: 'server' }]],
    ['a row without a state', [{ id: 'local', sequence: 2 }]],
    ['a number that the server knows already', [{ ...unpushed, _status: 'synced' }, unpushed]],
  ])('does not clash with %s', (_what, rows) => {
    expect(detect(...rows)).toBeNull()
  })
})

describe('a value that only one row may have', () => {
  // The case's own fields are spread last, so it can replace the default `id` or `_status`, as two
  // cases below do.
  const detect = (
    table: string,
    incoming: Record<string, unknown>,
    local: Record<string, unknown>,
  ) =>
    detectUniqueConstraintConflict({
      table,
      incomingRecord: { id: 'server', ...incoming },
      localRecords: [{ id: 'local', _status: 'created', ...local }],
      uniqueFields: getUniqueFieldsForTable(table),
    })

  // A deleted local customer still merges, since deleted local rows are passed over just for pack
  // units. The last case finds its field under both spellings, snake case and camel case.
  it.each([
    ['suppliers', { name: 'Li' }, { name: 'Li' }],
    ['customers', { phone: '138' }, { phone: '138', is_deleted: true }],
    ['product_unit_conversions', { product_business_id: 'P' }, { productBusinessId: 'P' }],
  ])('merges an unpushed row of %s into the pulled one', (table, incoming, local) => {
    const conflict = detect(table, incoming, local)
    expect(conflict).toMatchObject({ localId: 'local', serverId: 'server' })
    expect(conflictSchema.safeParse(conflict).success).toBe(true)
  })

  const pack = { productBusinessId: 'P' }
  // Names are compared letter by letter, so `Li ` is not `Li`; just phones are brought to one form
  // first. Two customers may share a name, because the unique field of that table is the phone.
  it.each([
    [
      'a pack unit removed before it was added again',
      'product_unit_conversions',
      { ...pack, is_deleted: true },
      pack,
    ],
    [
      'a customer deleted before being entered again',
      'customers',
      { phone: '138', isDeleted: true },
      { phone: '138' },
    ],
    ['customers without a phone', 'customers', { phone: '' }, { phone: '' }],
    ['customers whose phone is unknown', 'customers', { phone: null }, {}],
    ['a pack unit removed here', 'product_unit_conversions', pack, { ...pack, isDeleted: true }],
    ['a supplier of another spelling', 'suppliers', { name: 'Li' }, { name: 'Li ' }],
    ['a customer of the same name', 'customers', { name: 'Li' }, { name: 'Li' }],
    ['the same row', 'suppliers', { name: 'Li' }, { id: 'server', name: 'Li' }],
    [
      'a row that is pushed already',
      'suppliers',
      { name: 'Li' },
      { _status: 'synced', name: 'Li' },
    ],
  ])('leaves %s alone', (_case, table, incoming, local) => {
    expect(detect(table, incoming, local)).toBeNull()
  })
})

describe('a refused row', () => {
  const refuse = (table: string, entityKeyValue?: string) =>
    buildRejectedMutationConflict({
      table,
      recordId: 'r1',
      operation: 'update',
      code: 'E_SYNC_PERMISSION_DENIED',
      entityKeyValue,
    })

  // The value is trimmed before use, and one of spaces alone drops both the type and the key. A
  // table without an entity type still gets a key, with `bill_no` as the field when no other is
  // known.
  it.each([
    ['sales_orders', ' SAL-1 ', 'order', { field: 'bill_no', value: 'SAL-1' }],
    ['products', 'P1', 'product', { field: 'business_id', value: 'P1' }],
    ['receipts', 'RCT-1', undefined, { field: 'bill_no', value: 'RCT-1' }],
    ['nowhere', 'X', undefined, { field: 'bill_no', value: 'X' }],
    ['sales_orders', ' ', undefined, undefined],
  ])('of %s under %j belongs to %s %o', (table, value, entityType, key) => {
    const conflict = refuse(table, value)
    expect(conflict.entityType).toBe(entityType)
    expect(conflict.entityKey).toEqual(key)
    // No local record is handed in, so the builder puts the bare id in its place.
    expect(conflict.localRecord).toEqual({ id: 'r1' })
    expect(conflictSchema.safeParse(conflict).success).toBe(true)
  })
})

describe('conflicts from the server', () => {
  const orphan = {
    type: 'orphan_conflict',
    table: 'sales_orders',
    entityType: 'order',
    entityKey,
    recordId: 'r1',
    serverHead: null,
  }
  const { serverHead, ...withoutHead } = orphan

  // In order: an orphan's head must be null, a key value needs a character, the type must be a
  // known one, a nullable head may be null but not absent, the same goes for `serverLatestRecord`,
  // and the code must be on the list.
  it.each([
    { ...orphan, serverHead: {} },
    { ...orphan, entityKey: { ...entityKey, value: '' } },
    { ...orphan, type: 'quarrel' },
    { ...withoutHead, type: 'init_conflict' },
    { ...withoutHead, type: 'sequence_conflict', serverMaxSequence: 1 },
    { type: 'rejected_mutation', table: 'x', recordId: 'r', operation: 'update', code: 'E_NEW' },
  ])('are refused when malformed: %o', (item) => {
    expect(conflictSchema.safeParse(item).success).toBe(false)
  })

  it('keep the sound ones of a list that holds a bad one', () => {
    // An extra key is no error, so of three items two are read and one fails.
    const mixed = [{ ...orphan, extra: 1 }, { type: 'quarrel' }, orphan]
    expect(safeParseConflicts(mixed)).toMatchObject({ success: false, data: [orphan, orphan] })
    expect(safeParseConflicts(mixed)).toHaveProperty('errors.length', 1)
    expect(safeParseConflicts([])).toEqual({ success: true, data: [] })
    // The strict parser throws at the first bad item and gives back nothing, not even the sound
    // ones.
    expect(() => parseConflicts(mixed)).toThrow()
  })
})
