/*
 * Sends Chinese sentences through the action planner, with planSentence as its model, against
 * fixed screens and one made-up shop. The steps that come back are put into short strings and
 * compared in order with what is expected. One table holds sentences that must become steps, one
 * those that must end in a single question, and the last those that must give neither steps nor a
 * card. A separate case guards the running time.
 */
import { expect, it, vi } from 'vitest'
import { planScreenAction } from '../../screenAgent/planner'
import { NO_WORDS, type ShopWords } from '../words/words'
import { planSentence } from './planSentence'
import { SCREENS, tellStep } from './testScreens'

const shirt = { colors: ['黑色', '白色'], sizes: ['S', 'M', 'L'] }
/**
 * The goods are picked for how their numbers and names collide. "68款" fits both 26168 and 168 and
 * has to be asked about, while "168" is one number exactly. "裤子" fits 26015 and 26016, but size 28
 * leaves just 26015. Another product ending in 011 or 15 would make sentences below ambiguous.
 */
const SHOP: ShopWords = {
  ...NO_WORDS,
  products: [
    { number: '26011', name: '圆领T恤', price: 89, cost: 40, ...shirt },
    { number: '26012', name: '条纹衬衣', price: 129, cost: 50, ...shirt },
    { number: '26015', name: '直筒裤', price: 169, colors: ['黑色'], sizes: ['28', '29', '30'] },
    { number: '26006', name: '气质格纹套头衫', price: 189, cost: 81, ...shirt },
    { number: '26005', name: '简约条纹翻领衬衫', price: 89, cost: 39, ...shirt },
    { number: '26168', name: '毛线帽', price: 39 },
    { number: '168', name: '针织帽', price: 29 },
    { number: '88', name: '围巾', price: 59 },
    { number: '26016', name: '阔腿裤', price: 189, colors: ['黑色'], sizes: ['31', '32'] },
    { number: '26017', name: '连帽卫衣', price: 159, colors: ['白色'], sizes: [] },
    { number: '', name: '袜子', price: 12 },
  ],
  colors: ['黑色', '白色', '酒红'],
  sizes: ['S', 'M', 'L', '28', '29', '30'],
  customers: ['李丽', '小雅服饰', '小亚服饰'],
  suppliers: ['晨曦服饰'],
  shops: ['总店', '东街分店'],
}

/** The steps, then the questions, with the sentences that answer them. */
async function say(screen: keyof typeof SCREENS, text: string): Promise<readonly string[]> {
  const choices: string[] = []
  const action = await planScreenAction({ planScreen: planSentence }, SCREENS[screen], text, {
    // The whole shop comes back whatever text is passed, so the search for words is not tested
    // here.
    findWords: async () => SHOP,
    showCard: ({ payload }) => choices.push(JSON.stringify(payload.items)),
  })
  // A card counts once, however many choices it holds, and so does a pending question.
  const asked = [...choices, ...action.pending.map(({ question }) => question)]
  // Questions shrink to "?", so their wording may change freely, but one too many still fails a
  // row.
  return [...action.steps.map(tellStep), ...asked.map(() => '?')]
}

// After the screen and the sentence come the expected steps. A price for several is split: "十件六百五"
// is 650 / 10 = 65 and "88两件八十八" is 88 / 2 = 44.
it.each<[keyof typeof SCREENS, string, ...string[]]>([
  [
    'sale',
    '李丽拿26011黑色M两件，白色L一件，微信',
    '李丽',
    '26011 黑色 M 2 白色 L 1',
    'settlement/paymentMethod/wechat',
    'settlement/payInFull',
  ],
  // Whether a new customer is meant, the screen asks.
  ['sale', '李丽丽要26011黑色M一件', '李丽丽', '26011 黑色 M 1'],
  ['sale', '小亚服饰拿26011黑色M一件', '小亚服饰', '26011 黑色 M 1'],
  ['sale', '五件26011，黑色M三件，其余L', '26011 黑色 M 3 黑色 L 2'],
  ['sale', '26015黑色28两条29一条', '26015 黑色 28 2 黑色 29 1'],
  ['sale', '26011黑色M十件六百五', '26011 salePrice=65 黑色 M 10'],
  ['sale', '26011黑色M两件，不对，三件', '26011 黑色 M 3'],
  [
    'listedSale',
    '26006一百五，26005八十',
    'configureProductLine role=saleDeal value=150',
    'configureProductLine role=saleDeal value=80',
  ],
  // Of several that have these digits, the one with no others; a price is no number of goods.
  ['sale', '168两件', '168针织帽 2'],
  ['sale', '88两件八十八', '88 2 salePrice=44'],
  // The only goods whose number ends so.
  ['sale', '15款黑色28一条', '26015 黑色 28 1'],
  ['sale', '011黑色M两件', '26011 黑色 M 2'],
  ['listedSale', '衬衫不要了', 'cart/lines/b/delete'],
  // The only goods, and the only colour, that there are.
  ['sale', '裤子28码一条八十', '26015 salePrice=80 28 1'],
  ['sale', '卫衣两件', '26017 白色 2'],
  ['sale', '袜子两双', '袜子 2'],
  [
    'purchase',
    'K601连衣裙黑色白色，S到M各三件，进价五十五卖一百二十九',
    'K601连衣裙 costPrice=55 retailPrice=129 黑色 S 3 黑色 M 3 白色 S 3 白色 M 3',
  ],
  ['purchaseReturn', '退给晨曦服饰，26011黑色M两件', '晨曦服饰', '26011 黑色 M 2'],
  [
    'exchange',
    '李丽来换货，26011黑色S换M',
    '李丽',
    'salesExchangeReturn 26011 黑色 S 1',
    'salesExchangeOut 26011 黑色 M 1',
  ],
  ['stocktake', '26011黑色M五件，L没有', '26011 黑色 M 5 黑色 L 0'],
  ['transfer', '调两件26011黑色M到东街', 'role=target 东街分店', '26011 黑色 M 2'],
])('on %s: %s', async (screen, text, ...outcome) => {
  expect(await say(screen, text)).toEqual(outcome)
})

it.each<[keyof typeof SCREENS, string]>([
  // A word that no form takes.
  ['sale', '26011黑色M有吗'],
  ['transfer', '东街分店拿来26011黑色M两件'],
  // Words that may mean two things.
  ['sale', '裤子一条'],
  ['sale', '68款两件'],
  ['listedSale', '这06款都打九折'],
  ['sale', '26011黑色M两件一百'],
  ['sale', '26011黑色M、L两件'],
  // Two sound so.
  ['sale', '晓雅服饰拿26011黑色M一件'],
  ['sale', '26011黑色M两件，26012白色S一件，八十'],
  ['sale', '26011黑色三件，M一件，L一件'],
  ['purchase', '26011黑色M十件三十进价三十五'],
])('asks on %s: %s', async (screen, text) => {
  // This also proves that no step came along with the question.
  expect(await say(screen, text)).toEqual(['?'])
})

it('nobody waits for whoever names ten thousand goods', { timeout: 60_000 }, async () => {
  // 100 colours times 100 sizes would be 10,000 cells if repeats were multiplied out.
  const text = `26011${'黑色'.repeat(100)}${'M'.repeat(100)}各一件`
  expect(await say('sale', text)).toEqual(['?'])
})

// Without the unknown word each would say the opposite.
it.each<[keyof typeof SCREENS, string]>([
  ['sale', '26011黑色M两件，先别拿'],
  ['exchange', '26011黑色M换26012白色M，未补差价'],
  ['transfer', '从东街拿26011黑色M两件'],
])('offers nothing on %s: %s', async (screen, text) => {
  // say() would turn a card and a plain question into the same "?". Here a card is forbidden,
  // while pending questions are left unchecked.
  const showCard = vi.fn()
  const shop = { findWords: async () => SHOP, showCard }
  const action = await planScreenAction({ planScreen: planSentence }, SCREENS[screen], text, shop)
  expect(action.steps).toEqual([])
  expect(showCard).not.toHaveBeenCalled()
})
