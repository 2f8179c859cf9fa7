/**
 * Inputs of the sales resolver that teach the model by example. A keyword is what was said of the
 * product; colour, size and price that were said beside it have fields of their own.
 */

import type { SalesResolveToolInput } from './resolveInput'

export interface SalesToolInputExample {
  readonly input: SalesResolveToolInput
}

export const SALES_TOOL_INPUT_EXAMPLES: readonly SalesToolInputExample[] = [
  // 卫衣两件
  { input: { lines: [{ itemId: 'l1', keyword: '卫衣', quantity: 2 }] } },
  // 王姐拿三件A128，碎花连衣裙蓝色M码一件，微信付，优惠十块，实收三百八，明天上午来取
  {
    input: {
      lines: [
        { itemId: 'l1', keyword: 'A128', quantity: 3 },
        { itemId: 'l2', keyword: '碎花连衣裙', quantity: 1, color: '蓝色', size: 'M' },
      ],
      buyer: { keyword: '王姐' },
      settlement: {
        paymentMethod: 'wechat',
        remark: '明天上午来取',
        discount: 10,
        paidAmount: 380,
      },
    },
  },
  // The id is described, not made up: a copied one would sell a product that doesn't exist.
  {
    input: {
      lines: [{ itemId: 'l1', keyword: '牛仔裤', quantity: 2 }],
      resolutionReplies: [
        { itemId: 'l1', selectedOptionId: '用户在卡片中所选选项的 id', quantity: 2 },
      ],
    },
  },
  // K305黑色L码两件、白色M码一件，再来一条直筒裤二十九的腰
  {
    input: {
      lines: [
        { itemId: 'l1', keyword: 'K305', quantity: 2, color: '黑色', size: 'L' },
        { itemId: 'l2', keyword: 'K305', quantity: 1, color: '白色', size: 'M' },
        { itemId: 'l3', keyword: '直筒裤', quantity: 1, size: '29' },
      ],
    },
  },
  // 幺零五两件，二零八黑色XL三件，三幺六五件五十九一件，四二七红色S码一件八十八，卡其色的一件
  {
    input: {
      lines: [
        { itemId: 'l1', keyword: '105', quantity: 2 },
        { itemId: 'l2', keyword: '208', quantity: 3, color: '黑色', size: 'XL' },
        { itemId: 'l3', keyword: '316', quantity: 5, unitPrice: 59 },
        { itemId: 'l4', keyword: '427', quantity: 1, color: '红色', size: 'S', unitPrice: 88 },
        { itemId: 'l5', keyword: '卡其色', quantity: 1 },
      ],
    },
  },
  // 六六零一四件，八八零二灰色均码两件，九幺七十件
  {
    input: {
      lines: [
        { itemId: 'l1', keyword: '6601', quantity: 4 },
        { itemId: 'l2', keyword: '8802', quantity: 2, color: '灰色', size: '均码' },
        { itemId: 'l3', keyword: '917', quantity: 10 },
      ],
    },
  },
  // 风衣驼色L码一件，T恤白色六件，每件三十五
  {
    input: {
      lines: [
        { itemId: 'l1', keyword: '风衣', quantity: 1, color: '驼色', size: 'L' },
        { itemId: 'l2', keyword: 'T恤', quantity: 6, color: '白色', unitPrice: 35 },
      ],
    },
  },
  // 老李，B72五件按四十五算，半身裙黑色M码一件，现金，抹掉五块
  {
    input: {
      lines: [
        { itemId: 'l1', keyword: 'B72', quantity: 5, unitPrice: 45 },
        { itemId: 'l2', keyword: '半身裙', quantity: 1, color: '黑色', size: 'M' },
      ],
      buyer: { keyword: '老李' },
      settlement: { paymentMethod: 'cash', discount: 5 },
    },
  },
]
