/*
 * Pins down when a pulled row and a local row are taken for the same product, SKU or supplier
 * link, and what the conflict between them holds. The detectors are fed a pair that does conflict,
 * and the cases then change a detail or two to show which condition stops it. The two evaluate
 * functions get plain values instead of rows, and their refusals are compared down to the message.
 */
import { describe, expect, it } from 'vitest'
import { conflictSchema } from '../protocol/conflicts'
import {
  detectProductCodeIdentityPullConflict,
  detectProductSkuIdentityPullConflict,
  detectProductSkuSupplierIdentityPullConflict,
  evaluateProductSkuSupplierIdentityConflict,
  evaluateProductSkuSupplierParentIntegrity,
} from './productIdentity'

describe('two products of one code', () => {
  // The code is padded and the two rows spell their business id differently, so a match also shows
  // that values are trimmed and both spellings are read.
  const pulled = { id: 'server', business_id: 'PS', code: ' A1 ' }
  const local = { id: 'local', businessId: 'PL', code: 'A1', _status: 'created' }
  const detect = (incomingRecord: object, ...localProducts: Record<string, unknown>[]) =>
    detectProductCodeIdentityPullConflict({ incomingRecord: { ...incomingRecord }, localProducts })

  it('are one product when the local one is not pushed yet', () => {
    // The first local product is unpushed too but has code B, so the search has to go on to the
    // second.
    const conflict = detect(pulled, { ...local, code: 'B' }, local)
    expect(conflict).toMatchObject({
      entityKey: { field: 'business_id', value: 'PS' },
      recordId: 'local',
      conflictField: 'code',
      conflictValue: 'A1',
      mergeKind: 'product_code',
      localBusinessId: 'PL',
      canonicalBusinessId: 'PS',
    })
    // The conflict must also fit the schema of the protocol, which toMatchObject alone would not
    // show.
    expect(conflictSchema.safeParse(conflict).success).toBe(true)
  })

  // Each case departs from the pair above in one respect, except the last, where both codes are
  // blank: two blanks are equal, yet they identify nothing.
  it.each([
    ['a pushed product', pulled, { ...local, _status: 'synced' }],
    ['a product of unknown state', pulled, { ...local, _status: undefined }],
    ['the same row', pulled, { ...local, id: 'server' }],
    ['another version of the same product', pulled, { ...local, businessId: 'PS' }],
    ['a local row without identity', pulled, { ...local, businessId: ' ' }],
    ['a deleted pulled product', { ...pulled, is_deleted: true }, local],
    ['an older pulled version', { ...pulled, isLatest: false }, local],
    ['products without a code', { ...pulled, code: '' }, { ...local, code: '' }],
  ])('are no conflict for %s', (_case, incoming, row) => {
    expect(detect(incoming, row)).toBeUndefined()
  })
})

describe('two SKUs', () => {
  const colorAndSize = { color_id: 'red', size_id: 'M' }
  const pulled = { id: 'server', business_id: 'KS', product_business_id: 'P', ...colorAndSize }
  // Only the local SKU has a code, so with no changes the two can match by colour and size alone.
  const local = { ...pulled, id: 'local', business_id: 'KL', sku: 'A1-RED-M', _status: 'created' }
  const detect = (incoming: object, row: object) =>
    detectProductSkuIdentityPullConflict({
      incomingRecord: { ...pulled, ...incoming },
      localSkus: [{ ...local, ...row }],
    })

  it('are one by colour and size, or by their code', () => {
    // The pulled SKU has no code, so the conflict value is taken from the local one. The entity is
    // the product P, not the SKU.
    expect(detect({}, {})).toMatchObject({
      entityKey: { value: 'P' },
      conflictValue: 'A1-RED-M',
      mergeKind: 'sku',
    })
    // Without a code on either side the twins are still found, and the conflict value stays empty.
    expect(detect({}, { sku: undefined })).toMatchObject({ conflictValue: '' })
    // An equal code is enough even though the colours, blue and red, differ.
    expect(detect({ sku: 'A1-RED-M', color_id: 'blue' }, {})).toMatchObject({
      conflictValue: 'A1-RED-M',
    })
  })

  it('are two when only the colour matches, or in different products', () => {
    expect(detect({ size_id: 'L' }, {})).toBeUndefined()
    // Both sizes are blank and therefore equal, but a blank one must not complete the pair.
    expect(detect({ size_id: '' }, { size_id: '' })).toBeUndefined()
    expect(detect({ sku: 'A1-RED-M' }, { product_business_id: 'Q' })).toBeUndefined()
  })
})

it('two links of one SKU to one supplier are one, settled under the local link', () => {
  const pulled = { id: 'server', business_id: 'LS', sku_business_id: 'K', supplier_id: 'S' }
  // A changed link counts as unpushed just as a created one does.
  const local = { ...pulled, id: 'local', business_id: 'LL', _status: 'updated' }
  const detect = (link: object) =>
    detectProductSkuSupplierIdentityPullConflict({
      incomingRecord: pulled,
      localLinks: [{ ...local, ...link }],
    })
  // The entity is the local link LL, whereas for products and SKUs it is the server's product.
  expect(detect({})).toMatchObject({ entityKey: { value: 'LL' }, conflictValue: 'K::S' })
  expect(detect({ supplier_id: 'S2' })).toBeUndefined()
})

it('a second link of the pair is refused, a deleted or the first one not', () => {
  const link = {
    linkIsDeleted: false,
    skuBusinessId: ' K ',
    supplierId: 'S',
    incomingBusinessId: 'L2',
    canonicalHeadBusinessId: 'L1',
  }
  // The SKU id is given as ' K ' and must appear trimmed in the key and the message.
  expect(evaluateProductSkuSupplierIdentityConflict(link)).toEqual({
    ok: false,
    canonicalBusinessId: 'L1',
    conflictValue: 'K::S',
    message: 'SKU supplier link already exists for K::S',
  })
  // In turn: a deleted link, no link known for the pair, the known link itself, and a blank
  // supplier.
  for (const change of [
    { linkIsDeleted: true },
    { canonicalHeadBusinessId: null },
    { canonicalHeadBusinessId: 'L2' },
    { supplierId: ' ' },
  ]) {
    expect(evaluateProductSkuSupplierIdentityConflict({ ...link, ...change }).ok).toBe(true)
  }
})

describe('a link needs parents', () => {
  const refs = { productBusinessId: 'P', skuBusinessId: 'K', supplierId: 'S' }
  const resolved = { product: {}, sku: { productBusinessId: 'P' }, supplier: { tenantId: 'T' } }
  // The changes are spread over complete references and parents, so a case names only what is
  // wrong with it.
  const check = (references: object, found: object, linkIsDeleted = false) =>
    evaluateProductSkuSupplierParentIntegrity({
      tenantId: 'T',
      refs: { ...refs, ...references },
      resolved: { ...resolved, ...found },
      linkIsDeleted,
    })

  it('and passes with them, or when it is deleted', () => {
    expect(check({}, {})).toEqual({ ok: true })
    // A deleted link passes even though its product is gone.
    expect(check({}, { product: undefined }, true)).toEqual({ ok: true })
  })

  // The first case lacks two references, and the SKU is named because it is checked before the
  // supplier. In the last one the supplier exists but belongs to tenant T2, which reads the same
  // as not found.
  it.each([
    [
      { skuBusinessId: ' ', supplierId: '' },
      {},
      'skuBusinessId',
      'Missing skuBusinessId in product_sku_suppliers record',
    ],
    [
      {},
      { product: null },
      'productBusinessId',
      'Product parent not found for productBusinessId=P',
    ],
    [{}, { sku: null }, 'skuBusinessId', 'SKU parent not found for skuBusinessId=K'],
    [
      {},
      { sku: { productBusinessId: 'Q' } },
      'skuBusinessId',
      'SKU skuBusinessId=K does not belong to productBusinessId=P',
    ],
    [
      {},
      { supplier: { tenantId: 'T2' } },
      'supplierId',
      'Supplier not found for supplierId=S in tenant T',
    ],
  ])('and is refused with %o %o', (references, found, field, message) => {
    expect(check(references, found)).toMatchObject({ ok: false, field, message })
  })
})
