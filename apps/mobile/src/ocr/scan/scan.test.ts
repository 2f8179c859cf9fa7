/*
 * Pins down the rules by which barcodes seen by the camera become identities, and what a finished
 * scan leads to. The tests feed made-up codes and times in milliseconds straight to the functions,
 * so no camera or clock is involved. Frame confirmation is handed its state anew with each call,
 * while the barcode fill and the fresh identities keep theirs inside the function they return, so
 * the order of calls within a test matters.
 */
import { createEmptyScanConfirmState } from '@corvane/shared/recognition'
import { expect, it, test } from 'vitest'
import { resolveBarcodeIdentitiesBatch } from './barcodes'
import { createBarcodeFill, createFreshIdentities } from './cameraState'
import { collectUsableScanIdentities, confirmHangtagFrameFromRawCodes } from './frameCodes'
import { deriveBarcodeScanSessionOutcome } from './sessionOutcome'

const SHIRT = '6901234567892'
const TROUSERS = '6909876543212'
const codeOf = (value: string) => ({ value, type: 'ean13' })

// A code counts when it is seen a second time soon enough after the first. 400 ms apart is soon
// enough and 600 ms is not, but the late sighting starts a new wait: with frames at 0, 600 and
// 1000 the code counts at 1000, being 400 after 600.
test.each<[number[], number[]]>([
  [[0, 400], [400]],
  [[0, 600], []],
  [[0, 600, 1000], [1000]],
])('a code in frames at %j counts at %j', (frames, counted) => {
  let state = createEmptyScanConfirmState()
  const confirmed = frames.flatMap((time) => {
    // The spaces round the value must be gone from what is captured.
    const { next, captured } = confirmHangtagFrameFromRawCodes(state, [codeOf(` ${SHIRT} `)], time)
    state = next
    return captured
  })
  expect(confirmed).toEqual(counted.map((scannedAt) => ({ ...codeOf(SHIRT), scannedAt })))
})

it('fills a field with the first barcode, and complains once of what is none', () => {
  const take = createBarcodeFill()
  // The second link is ignored because the first has already warned, and the trousers are ignored
  // because the shirt has filled the field.
  const steps = ['https://shop.cn/a', 'https://shop.cn/b', ' ', SHIRT, TROUSERS].map((value) =>
    take(codeOf(value)),
  )
  expect(steps).toEqual(['warn', 'ignore', 'ignore', { identity: SHIRT }, 'ignore'])
})

it('counts goods that stay before the camera only after a while', () => {
  const takeFresh = createFreshIdentities()
  // Both spell the same shirt, the second with a prefix and a leading zero, so one frame holding
  // both yields one identity.
  const seen = [codeOf(SHIRT), codeOf(`(01)0${SHIRT}`)]
  expect(takeFresh(seen, 0)).toEqual([SHIRT])
  expect(takeFresh([...seen, codeOf(TROUSERS)], 1999)).toEqual([TROUSERS])
  // The shirt was also in view at 1999 without being counted. That it counts again at 2000 shows
  // the wait runs from when it was last counted, at 0, not from when it was last seen.
  expect(takeFresh(seen, 2000)).toEqual([SHIRT])
})

it('adds what is certain and asks about the rest', () => {
  const productOf = (productBusinessId: string, barcode: string) => ({
    productBusinessId,
    code: productBusinessId,
    barcode,
    retailPrice: 9,
  })
  const shirt = productOf('shirt', SHIRT)
  const twins = [productOf('red', TROUSERS), productOf('blue', TROUSERS)]
  // The shirt scanned twice gives a single hit, and neither '69' nor 'x' leaves a trace in the
  // result. The trousers' barcode belongs to two products, so it becomes a question with both as
  // candidates.
  const scanned = collectUsableScanIdentities([TROUSERS, SHIRT, SHIRT, '69', 'x'].map(codeOf))
  expect(resolveBarcodeIdentitiesBatch(scanned, [shirt, ...twins])).toEqual({
    autoAddHits: [{ productBusinessId: 'shirt', identity: SHIRT }],
    ambiguousGroups: [{ identity: TROUSERS, candidates: twins }],
  })
})

// The first row has a committed product as well as an open question: the question wins.
test.each([
  [{ hasAmbiguousGroups: true, committedCount: 1, hadUniqueCatalogHits: true }, 'picker', true],
  [{ hasAmbiguousGroups: false, committedCount: 1, hadUniqueCatalogHits: true }, 'committed', true],
  [
    { hasAmbiguousGroups: false, committedCount: 0, hadUniqueCatalogHits: true },
    'uncommitted',
    false,
  ],
  [{ hasAmbiguousGroups: false, committedCount: 0, hadUniqueCatalogHits: false }, 'miss', false],
] as const)(
  'a scan of %j ends as %s and closes the camera: %s',
  (session, kind, shouldCloseCamera) => {
    const outcome = deriveBarcodeScanSessionOutcome(session)
    expect(outcome).toMatchObject({ kind, shouldCloseCamera, shouldClearSearch: shouldCloseCamera })
    expect(outcome.shouldOcrFallback).toBe(kind === 'miss')
  },
)
