/*
 * These tests pin down how a scanned payload becomes a product identity, how that identity picks a
 * product, and when repeated camera sightings count as confirmed. The payload tables cover
 * accepted forms and the reasons for refusal. The camera test feeds each returned state into the
 * next call, as a caller has to, because the observer keeps nothing itself.
 */
import { describe, expect, it } from 'vitest'
import {
  createEmptyScanConfirmState,
  extractProductBarcodeIdentity,
  observeConfirmedScanCodes,
  resolveBarcodeScanMatch,
  resolveHangtagCaptureOutcome,
} from './barcodeScan'

/**
 * The last digit is a valid check digit: 26 + 3 × 34 = 128, and 2 more make 130. With a 0 in front
 * it is the same number in 14 digits, and that 0 is gone from the expected identities.
 */
const EAN = '6901234567892'

describe('a scanned code', () => {
  it.each([
    ['a barcode', EAN, EAN],
    ["the shop's own code", ' T1003 ', 'T1003'],
    ['a GS1 element string', `(01)0${EAN}(10)A7`, EAN],
    ['the same without parentheses', `]C1010${EAN}`, EAN],
    ['a GS1 web address', `https://id.test/01/0${EAN}?17=261231`, EAN],
    ['a shop page with the number in its query', `https://id.test/p?gtin=${EAN}`, EAN],
    ['a trace page that names the goods', `https://trace.test/gtin/${EAN}/verify`, EAN],
    ['a carton', '(01)16901234567899', '16901234567899'],
    ['64 characters', 'A'.repeat(64), 'A'.repeat(64)],
  ])('names the goods: %s', (_, payload, identity) => {
    expect(extractProductBarcodeIdentity(payload)).toEqual({ status: 'usable', identity })
  })

  // The second web address ends in 3 instead of 2, so its check digit fails and it counts as a
  // mere address. 65 characters are one more than the limit.
  it.each([
    ['empty', '  '],
    ['empty', undefined],
    ['trace_or_url', 'https://shop.test/'],
    ['trace_or_url', `https://id.test/01/0${EAN.slice(0, -1)}3`],
    ['trace_or_url', 'Anti_Fake 12345'],
    ['too_long', 'A'.repeat(65)],
  ])('is refused as %s: %s', (reason, payload) => {
    expect(extractProductBarcodeIdentity(payload)).toEqual({ status: 'rejected', reason })
  })

  it('leaves the choice to the user when two products carry it', () => {
    const shirt = { productBusinessId: 'shirt', code: 'T1003', barcode: EAN }
    const scan = resolveBarcodeScanMatch(EAN, [shirt, { productBusinessId: 'copy', barcode: EAN }])
    // The copy was given without a code, which a candidate carries as an empty string.
    const candidates = [shirt, { productBusinessId: 'copy', code: '', barcode: EAN }]
    expect(scan).toEqual({ status: 'ambiguous', identity: EAN, candidates })
    expect(resolveBarcodeScanMatch(EAN, [shirt])).toMatchObject({ productBusinessId: 'shirt' })
    expect(resolveBarcodeScanMatch('', [{ productBusinessId: 'none' }])).toEqual({ status: 'miss' })
  })

  it('wins over the text printed on the hang tag', () => {
    const tag = { status: 'ocr', searchCode: 'K318' } as const
    const hit = { status: 'hit', productBusinessId: 'shirt', identity: EAN } as const
    expect(resolveHangtagCaptureOutcome(hit, tag)).toMatchObject({ type: 'barcodeHit' })
    expect(resolveHangtagCaptureOutcome({ status: 'miss' }, tag)).toEqual({
      type: 'ocr',
      searchCode: 'K318',
    })
  })
})

describe('a code in the camera picture', () => {
  // Sightings 400 ms apart are joined, while 501 ms is just past the limit and starts the count
  // again.
  it.each([
    ['at its second sighting', [0, 400], [false, true]],
    ['not after a gap', [0, 501], [false, false]],
    ['again while it stays', [0, 400, 800], [false, true, true]],
  ])('is confirmed %s', (_, times, confirmations) => {
    // The code stands twice in one frame, once with a space. If both counted, it would be
    // confirmed in the first frame. The blank value must not count at all.
    const frame = [' T1003', 'T1003', ' '].map((value) => ({ value, type: 'code128' }))
    let state = createEmptyScanConfirmState()
    const seen = times.map((now) => {
      const { next, confirmed } = observeConfirmedScanCodes(state, frame, now)
      state = next
      return confirmed.length > 0
    })
    expect(seen).toEqual(confirmations)
  })
})
