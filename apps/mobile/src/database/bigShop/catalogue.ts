/** Shops, partners and goods. */

import {
  chance,
  idOf,
  insertRows,
  numbersTo,
  pick,
  TENANT_ID,
  text,
  USER_ID,
  yuan,
} from './rowsSql'

/**
 * Transfers find the other shop as `3 - shop`, so there have to be exactly two.
 */
export const SHOPS = ['总店', '东街分店']
/**
 * The variant's number is also the number of its size, so this can't be more than there are
 * `SIZES`.
 */
export const SKUS_PER_PRODUCT = 5

/**
 * A product comes in one colour only, which its number chooses; its SKUs differ by size.
 */
const COLORS = ['黑色', '白色', '米色', '藏青', '酒红', '卡其', '雾蓝', '墨绿', '焦糖', '粉色']
const SIZES = ['S', 'M', 'L', 'XL', '2XL']
const CATEGORIES = withPinyin(
  '连衣裙 lianyiqun 衬衫 chenshan 牛仔裤 niuzaiku 针织衫 zhenzhishan 风衣 fengyi 羽绒服 yurongfu',
)
const STYLES = withPinyin(
  '修身 xiushen 宽松 kuansong 复古 fugu 法式 fashi 碎花 suihua 纯色 chunse 条纹 tiaowen 加厚 jiahou',
)
const SURNAMES = withPinyin('王 wang 李 li 张 zhang 刘 liu 陈 chen 杨 yang 黄 huang 赵 zhao 吴 wu')
const GIVEN_NAMES = withPinyin('芳 fang 娜 na 敏 min 静 jing 丽 li 强 qiang 磊 lei 军 jun 洋 yang')

/** Everything was there before the first document. */
export function catalogueSql(products: number, openedAt: number): readonly string[] {
  // To be run before the bills and on the same connection: those join the customers, suppliers and
  // the temporary `goods`, and a temporary table is seen only by the connection that made it.
  return [
    `insert into tenants (id, _status, _changed, name, status, voice_input_enabled, is_deleted, last_modified)
     values (${text(TENANT_ID)}, 'synced', '', '大码头服饰', 'active', 1, 0, ${openedAt})`,
    `insert into users (id, _status, _changed, tenant_id, name, status, is_deleted, last_modified)
     values (${text(USER_ID)}, 'synced', '', ${text(TENANT_ID)}, '老板', 'active', 0, ${openedAt})`,
    ...namesSql(openedAt),
    ...partnersSql(products, openedAt),
    ...goodsSql(products, openedAt),
  ]
}

function namesSql(openedAt: number): readonly string[] {
  // Gives `insertRows` one row for each name, with its number and the time when the shop opened.
  const source = (names: readonly string[]) =>
    `(select number, ${openedAt} as at from ${numbersTo(names.length)})`
  // Numbers start at 1 but `pick` is given positions from 0, so row 4 of the colours is called 藏青.
  const named = (names: readonly string[]) => ({
    name: pick('number - 1', names),
    sort_order: 'number',
  })
  return [
    insertRows(
      'shops',
      'number',
      {
        name: pick('number - 1', SHOPS),
        is_default: 'number = 1',
        is_headquarters: 'number = 1',
        status: "'active'",
      },
      source(SHOPS),
    ),
    insertRows('product_categories', 'number', named(CATEGORIES.names), source(CATEGORIES.names)),
    insertRows('colors', 'number', named(COLORS), source(COLORS)),
    insertRows('sizes', 'number', named(SIZES), source(SIZES)),
  ]
}

function partnersSql(products: number, openedAt: number): readonly string[] {
  const surname = chance('number', 1, SURNAMES.names.length)
  const givenName = chance('number', 2, GIVEN_NAMES.names.length)
  // Characters and pinyin are picked with the same expressions, so they belong together only as
  // long as `chance` answers the same for the same arguments. The number at the end keeps partners
  // apart who drew the same name.
  const partner = {
    name: `${pick(surname, SURNAMES.names)} || ${pick(givenName, GIVEN_NAMES.names)} || number`,
    pinyin: `${pick(surname, SURNAMES.pinyin)} || ${pick(givenName, GIVEN_NAMES.pinyin)} || number`,
    phone: "printf('138%08d', number)",
  }
  const source = (count: number) => `(select number, ${openedAt} as at from ${numbersTo(count)})`
  // 2000 products make 200 customers and 20 suppliers. `kindSql` reckons with the same shares when
  // it draws a partner, so change both together.
  return [
    insertRows('customers', 'number', { ...partner, tags: "'[]'" }, source(products / 10)),
    insertRows('suppliers', 'number', partner, source(products / 100)),
  ]
}

/** The temporary table `goods` holds what document lines copy of a SKU, by its number. */
function goodsSql(products: number, openedAt: number): readonly string[] {
  const style = chance('number', 3, STYLES.names.length)
  // Counts from 0 for `pick`, while the stored category is one higher: product 20 gets 2, which
  // picks 牛仔裤, and category row 3 bears the same name.
  const category = `number % ${CATEGORIES.names.length}`
  // Counts from 1 like the rows of `colors`, so the name is picked with one less. Product 23 gets
  // colour 4.
  const color = `(styles.number % ${COLORS.length} + 1)`
  // `styles` has a row for each product and serves only to build the others, so it is dropped in
  // the end; `goods` stays for the document lines. Products are ten minutes apart, and the last is
  // made just when the shop opens. SKUs are numbered without gaps, as the lines draw them by
  // number: size 2 of product 3 is (3 - 1) * 5 + 2 = 12. Prices are in cents until `yuan` writes
  // them into a real table, and a SKU sells at twice its cost.
  return [
    `create temp table styles as select number,
       (20000 + number) || '__' || ${pick(style, STYLES.names)} || ${pick(category, CATEGORIES.names)} as code,
       ${pick(style, STYLES.pinyin)} || ${pick(category, CATEGORIES.pinyin)} as pinyin,
       ${category} + 1 as category,
       2000 + ${chance('number', 4, 300)} * 50 as cost,
       ${openedAt} - (${products} - number) * 600000 as at
     from ${numbersTo(products)}`,
    insertRows(
      'products',
      'number',
      {
        business_id: idOf('products', 'number', 'business'),
        code: 'code',
        pinyin: '(20000 + number) || pinyin',
        category_id: idOf('product_categories', 'category'),
        cost_price: yuan('cost'),
        retail_price: yuan('cost * 2'),
        images: "'[]'",
        status: "case number % 20 when 0 then 'inactive' else 'active' end",
        spec_mode: "'multi'",
      },
      'styles',
    ),
    `create temp table goods as
       select *, code || '__' || color_name || '__' || size_name as sku, cost * 2 as price,
         ${idOf('products', 'product', 'business')} as product_id,
         ${idOf('product_skus', 'number', 'business')} as sku_id
       from (
         select styles.number as product, code, cost, at, ${color} as color, variant.number as size,
           (styles.number - 1) * ${SKUS_PER_PRODUCT} + variant.number as number,
           ${pick(`${color} - 1`, COLORS)} as color_name,
           ${pick('variant.number - 1', SIZES)} as size_name
         from styles, ${numbersTo(SKUS_PER_PRODUCT)} as variant
       )`,
    'create unique index temp.goods_by_number on goods (number)',
    insertRows(
      'product_skus',
      'number',
      {
        product_id: idOf('products', 'product'),
        business_id: 'sku_id',
        product_business_id: 'product_id',
        sku: 'sku',
        color_id: idOf('colors', 'color'),
        size_id: idOf('sizes', 'size'),
        cost_price: yuan('cost'),
        retail_price: yuan('price'),
      },
      'goods',
    ),
    'drop table styles',
  ]
}

/** Reads "name pinyin name pinyin …". */
function withPinyin(text: string) {
  // Names stand at even places and pinyin at odd ones. A word too many or a missing one would
  // shift all pairs after it, so each name has to be one word with one pinyin.
  const words = text.split(' ')
  return {
    names: words.filter((_, index) => index % 2 === 0),
    pinyin: words.filter((_, index) => index % 2 === 1),
  }
}
