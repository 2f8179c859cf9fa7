/** What a shop for women's clothes has on its rails, and the words it uses. */

import type { Garment, Pattern } from './pictures'

/**
 * A kind of goods from which products are made up. The lists are choices to combine, while the
 * count says how many products there are to be, however many combinations the lists allow.
 */
export interface Style {
  readonly category: string
  readonly garment: Garment
  readonly names: readonly string[]
  /**
   * Those that are also keys of PRINTED_FABRICS show a pattern on pictures; the match is by the
   * exact word.
   */
  readonly fabrics: readonly string[]
  /** Yuan that a piece costs the shop. */
  readonly cost: readonly [least: number, most: number]
  /** None for goods that come in one colour and size. */
  readonly sizes: readonly string[]
  /** Products of the style in the whole shop. */
  readonly count: number
  /** Bought, priced and sold by the pack. */
  readonly pack?: { readonly packUnitName: string; readonly packRatio: number }
}

/**
 * Shared by all clothes here but the trousers, which have sizes in numbers.
 */
const LETTERS = words('S M L XL 2XL')

/**
 * The counts add up to 300 products. Bags and socks have an empty list of sizes, and only socks
 * come in packs: at 2 to 5 yuan a piece, the ten in a 盒 cost 20 to 50.
 */
export const STYLES: readonly Style[] = [
  {
    category: '连衣裙',
    garment: 'dress',
    names: words('连衣裙 衬衫裙 茶歇裙 背心裙'),
    fabrics: words('碎花 雪纺 棉麻 提花 真丝 波点'),
    cost: [55, 140],
    sizes: LETTERS,
    count: 60,
  },
  {
    category: '半身裙',
    garment: 'skirt',
    names: words('百褶裙 半身裙 A字裙'),
    fabrics: words('格纹 雪纺 针织 灯芯绒 棉麻'),
    cost: [35, 80],
    sizes: LETTERS,
    count: 32,
  },
  {
    category: 'T恤',
    garment: 'tee',
    names: words('短袖T恤 短袖上衣 圆领T恤'),
    fabrics: words('纯棉 冰丝 条纹 天丝 波点'),
    cost: [18, 45],
    sizes: LETTERS,
    count: 50,
  },
  {
    category: '衬衫',
    garment: 'shirt',
    names: words('衬衫 长袖衬衣 翻领衬衫'),
    fabrics: words('纯棉 雪纺 条纹 格纹 亚麻'),
    cost: [35, 85],
    sizes: LETTERS,
    count: 38,
  },
  {
    category: '针织衫',
    garment: 'sweater',
    names: words('毛衣 套头衫 圆领针织衫'),
    fabrics: words('羊毛 棉线 条纹 格纹 马海毛'),
    cost: [45, 120],
    sizes: LETTERS,
    count: 36,
  },
  {
    category: '外套',
    garment: 'coat',
    names: words('风衣 西装外套 长外套 大衣'),
    fabrics: words('羊毛 格纹 棉麻 灯芯绒'),
    cost: [95, 260],
    sizes: LETTERS,
    count: 30,
  },
  {
    category: '裤子',
    garment: 'trousers',
    names: words('阔腿裤 直筒裤 休闲裤 西装裤'),
    fabrics: words('牛仔 冰丝 棉麻 灯芯绒 天丝'),
    cost: [40, 95],
    sizes: words('26 27 28 29 30 31'),
    count: 40,
  },
  {
    category: '配饰',
    garment: 'bag',
    names: words('手提包 托特包'),
    fabrics: words('帆布 格纹 草编'),
    cost: [25, 70],
    sizes: [],
    count: 8,
  },
  {
    category: '袜子',
    garment: 'socks',
    names: words('中筒袜 堆堆袜'),
    fabrics: words('纯棉 条纹 波点'),
    cost: [2, 5],
    sizes: [],
    count: 6,
    pack: { packUnitName: '盒', packRatio: 10 },
  },
]

/**
 * Words for a product's look that belong to no style in particular, so each has to suit a bag or a
 * pair of socks as well as a dress.
 */
export const LOOKS = words('法式 复古 通勤 宽松 修身 高腰 显瘦 气质 简约 轻奢 甜美 文艺 慵懒 经典')

/** How a fabric shows on a picture; most are plain. */
export const PRINTED_FABRICS: Readonly<Record<string, Pattern>> = {
  条纹: 'stripes',
  格纹: 'checks',
  波点: 'dots',
  碎花: 'dots',
}

/**
 * The names and codes stay literal types through "as const", so a Color is one of exactly these
 * fourteen pairs and a name can't be joined with another's code.
 */
export const COLORS = [
  { name: '黑色', hexCode: '#2b2b30' },
  { name: '白色', hexCode: '#f7f5f0' },
  { name: '米色', hexCode: '#e3d5bd' },
  { name: '杏色', hexCode: '#e8c6a3' },
  { name: '灰色', hexCode: '#9a9a9e' },
  { name: '藏青', hexCode: '#2c3a5a' },
  { name: '雾蓝', hexCode: '#8fa9c2' },
  { name: '墨绿', hexCode: '#2f5646' },
  { name: '豆绿', hexCode: '#a9bd97' },
  { name: '酒红', hexCode: '#7b2334' },
  { name: '粉色', hexCode: '#eab4bd' },
  { name: '焦糖', hexCode: '#a8693c' },
  { name: '卡其', hexCode: '#bda37c' },
  { name: '鹅黄', hexCode: '#f0d878' },
] as const
export type Color = (typeof COLORS)[number]

/**
 * Splits at every single space, so two in a row would give an empty word. An empty text would give
 * one empty word and not none, which is why goods without sizes have [] instead. Being a function
 * declaration, it can be called by the constants above it.
 */
function words(text: string): readonly string[] {
  return text.split(' ')
}
