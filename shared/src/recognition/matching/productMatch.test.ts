/*
 * These tests run spoken phrases against one small catalogue and compare the decision for a
 * purchase with that for a sale. The helper turns each decision into a short string, so that a
 * table row shows both scenes side by side. Further cases cover homophones, the request for a new
 * product, and the pinyin that links a stored name to a spoken one.
 */
import { describe, expect, it } from 'vitest'
import {
  decideVoiceProductMatch,
  deriveProductNamePinyin,
  parseSpokenProductIdentity,
  type VoiceProductScene,
} from './productMatch'

/**
 * AK3180 contains K318, which tells a search for whole numbers from one for parts. K777 is
 * inactive and must never turn up.
 */
const SHOP = [
  { productCode: 'K318__连衣裙', barcode: '6901234567892' },
  { productCode: 'AK3180__风衣' },
  { productCode: '衬衣' },
  { productCode: '红色卫衣' },
  { productCode: 'K777__马甲', status: 'inactive' },
]

/** "?" marks products that only resemble what was said. */
function decide(scene: VoiceProductScene, text: string, products = SHOP): string {
  const decision = decideVoiceProductMatch(scene, text, products)
  switch (decision.kind) {
    case 'new':
      return 'new'
    case 'choose': {
      const codes = decision.candidates.map(({ productCode }) => productCode).join(' ')
      return decision.requiresIdentityConfirmation ? `? ${codes}` : `choose ${codes}`
    }
    // Duplicate and existing are the kinds left, and both carry a single product.
    default:
      return `${decision.kind} ${decision.product.productCode}`
  }
}

describe('spoken words find the product they name', () => {
  // K318风衣 takes its number from one product and its name from another, so neither fits fully and
  // the user is asked. In a purchase AK3180 isn't even offered, because there the whole number
  // must match.
  it.each([
    ['K318连衣裙', 'existing K318__连衣裙', 'existing K318__连衣裙', 'number and name'],
    ['k318 连衣群', 'existing K318__连衣裙', 'existing K318__连衣裙', 'heard as a homophone'],
    ['K318', '? K318__连衣裙', '? K318__连衣裙 AK3180__风衣', 'a number alone is confirmed'],
    ['K318风衣', '? K318__连衣裙', '? K318__连衣裙 AK3180__风衣', 'number and name disagree'],
    ['K319连衣裙', 'new', 'new', 'one digit off is another product'],
    ['K999 K318连衣裙', '? K318__连衣裙', '? K318__连衣裙 AK3180__风衣', 'one of two numbers'],
    ['K777马甲', 'new', 'new', 'out of use'],
    ['6901234567892', 'new', 'existing K318__连衣裙', 'a barcode, which no purchase names'],
    ['衬衣', 'existing 衬衣', 'existing 衬衣', 'a name alone'],
    ['衬一', 'existing 衬衣', 'existing 衬衣', 'its homophone'],
    ['卫衣', 'new', '? 红色卫衣', 'part of a name'],
    ['连衣裙', 'new', '? K318__连衣裙', 'the name of a product with a number'],
    ['', 'new', 'new', 'nothing'],
  ])('%s: %s in a purchase, %s in a sale (%s)', (text, purchase, sale) => {
    expect(decide('purchase', text)).toBe(purchase)
    expect(decide('sales', text)).toBe(sale)
  })

  it('two products that sound alike are a choice, a code without number or name a question', () => {
    // Neither name is written like the spoken one, but all three sound the same, so both match
    // equally well.
    const homophones = [{ productCode: '连衣群' }, { productCode: '连一裙' }]
    expect(decide('purchase', '连衣裙', homophones)).toBe('choose 连衣群 连一裙')
    expect(decide('sales', 'nike', [{ productCode: 'NIKE' }])).toBe('? NIKE')
  })

  it('who asks for a new product gets one, unless its code is taken', () => {
    const forceNew = { forceNew: true }
    // The slash and the two underscores make no difference to the code key, so this is the code of
    // the first product. K318 alone isn't that product's whole code and doesn't block a new one.
    expect(decideVoiceProductMatch('purchase', 'K318/连衣裙', SHOP, forceNew)).toEqual({
      kind: 'duplicate',
      product: SHOP[0],
    })
    expect(decideVoiceProductMatch('purchase', 'K318', SHOP, forceNew)).toEqual({ kind: 'new' })
  })
})

it('a product is stored with the pinyin by which its spoken name finds it', () => {
  expect(deriveProductNamePinyin('K318__墨绿女裙')).toBe('molvnvqun')
  expect(parseSpokenProductIdentity('墨绿女群').namePinyin).toBe('molvnvqun')
  expect(deriveProductNamePinyin('K318')).toBeNull()
  // Each 装 gives the six letters zhuang, 1200 in all, which are cut to 500.
  expect(deriveProductNamePinyin('装'.repeat(200))).toHaveLength(500)
})
