/** The business's own names that occur in a sentence. Whatever people call goods and partners, they are there. */

import { CODE_SEPARATOR } from '@corvane/shared/catalog'
import { rememberByText } from '@corvane/shared/recognition'
import type { Caller } from '../../../accounts/caller'
import type { Sql } from '../../../database/database'
import { type Deal, findDeals, type PartnerRole, soundOf } from './deals'

export interface ShopWords extends Names {
  readonly products: readonly ProductWords[]
  /** Of these products. */
  readonly findDeals: (role: PartnerRole, partner: string) => Promise<readonly Deal[]>
}

type Names = Readonly<Record<(typeof NAMED)[number][0], readonly string[]>>

/** "26005" and "简约条纹翻领衬衫" */
export interface ProductWords {
  readonly id?: string | undefined
  readonly number: string
  readonly name: string
  readonly category?: string | undefined
  /** Yuan for a piece, where the shop has one. */
  readonly price?: number | undefined
  readonly cost?: number | undefined
  /** What the partner of the document agreed before. */
  readonly deals?: readonly Deal[] | undefined
  /** Pieces in a box, and what the shop calls one: 盒, 打. */
  readonly packRatio?: number | undefined
  readonly packUnit?: string | undefined
  /** In which it comes. Missing where nobody has looked. */
  readonly colors?: readonly string[] | undefined
  readonly sizes?: readonly string[] | undefined
}

/** Nothing for goods that the shop doesn't have. */
export type Known = ProductWords | undefined

/** Also knows the goods with these numbers, which stand on the screen. */
export type FindWords = (text: string, listed?: readonly string[]) => Promise<ShopWords>

export const NO_WORDS: ShopWords = {
  products: [],
  colors: [],
  sizes: [],
  categories: [],
  customers: [],
  suppliers: [],
  shops: [],
  clerks: [],
  findDeals: async () => [],
}

/** By any two neighbouring characters of its name a product may be called (T恤), and by three digits of its number. */
const PART_OF_PRODUCT = /(?=([a-z\u4e00-\u9fff][\u4e00-\u9fff]|[a-z\d]{3}))/gi

type WordOptions = { readonly seesCosts?: boolean; readonly listed?: readonly string[] | undefined }

/** The same in one statement for all of them: a second trip to the database costs more than to look for everything. */
export async function findShopWords(
  sql: Sql,
  caller: Pick<Caller, 'tenantId' | 'shopId'>,
  text: string,
  { seesCosts = false, listed = [] }: WordOptions = {},
): Promise<ShopWords> {
  // "裤子" is every 阔腿裤.
  const found = [...text.matchAll(PART_OF_PRODUCT)].map(([, part = '']) => withoutEnding(part))
  const parts = [...new Set(found)]
  const ofNames = parts.filter((part) => /[\u4e00-\u9fff]/.test(part))
  // One pattern for all of them: one by one, hundreds would be looked for in thousands of names.
  const anyOf = (names: readonly string[]) => names.join('|') || null
  const names = NAMED.map(
    ([kind, table, isMeant]) =>
      `to_json(array(select name from ${table} where tenant_id = $1 and not is_deleted and ${isMeant})) as ${kind}`,
  )
  const [words] = await sql.query<Names & { readonly products: readonly FoundProduct[] }>(
    `select ${names.join()}, to_json(array(select json_strip_nulls(json_build_object('id', business_id, 'code', code,
       'category', (select kind.name from product_categories kind where kind.id = category_id),
       'price', retail_price::float8, 'cost', ${seesCosts ? 'cost_price::float8' : 'null'}, 'packRatio',
         pack.ratio, 'packUnit', pack.unit, 'skus', case when ${IS_NUMBER_MEANT} or code ~* $4 then ${SKUS} end))
       from products left join lateral (select max(pack_ratio) as ratio, max(pack_unit_name) as unit
         from product_unit_conversions pack where pack.tenant_id = $1
           and pack.product_business_id = products.business_id and not pack.is_deleted) pack on true
       where tenant_id = $1 and is_latest and not is_deleted
         and (code ~* $3 or ${IS_NUMBER_MEANT}))) as products`,
    [caller.tenantId, text, anyOf(parts), anyOf(ofNames), JSON.stringify(listed), soundOf(text)],
  )
  const products = words?.products.map(({ code, skus, ...known }) => {
    const namesAt = (place: 0 | 1) => skus && [...new Set(skus.flatMap((sku) => sku[place] ?? []))]
    return { ...readProductCode(code), ...known, colors: namesAt(0), sizes: namesAt(1) }
  })
  const meant = products?.flatMap(({ id, colors }) => (id && colors ? id : [])) ?? []
  return {
    ...NO_WORDS,
    ...words,
    products: products ?? [],
    findDeals: async (role, partner) =>
      role === 'customer' || seesCosts ? findDeals(sql, caller, { role, partner, meant }) : [],
  }
}

interface FoundProduct
  extends Pick<ProductWords, 'id' | 'category' | 'price' | 'cost' | 'packRatio' | 'packUnit'> {
  readonly code: string
  readonly skus?: readonly (readonly [color: string | null, size: string | null])[]
}

const NUMBER_OF_PRODUCT = `split_part(code, '${CODE_SEPARATOR}', 1)`
/** Of goods that stand there, and of goods 88, too, and the 26011 of "11款" and "011". */
const IS_NUMBER_MEANT = `(${NUMBER_OF_PRODUCT} = any (array(select jsonb_array_elements_text($5::jsonb))) or length(${NUMBER_OF_PRODUCT}) > 1 and (strpos(upper($2), upper(${NUMBER_OF_PRODUCT})) > 0
   or strpos(translate($2, '号这那', '款'), right(${NUMBER_OF_PRODUCT}, 2) || '款') > 0
   or strpos($2, '0' || right(${NUMBER_OF_PRODUCT}, 2)) > 0 and ${NUMBER_OF_PRODUCT} like '%0__'))`
/** 均色 and 不分码 are no names of colours and sizes. */
const IS_SPLIT = "!~ '^((均|不分)[色码])?$'"
/** Of goods that may be meant only: three digits are in the numbers of half the shop. */
const SKUS = `(select json_agg(json_build_array(color.name, size.name)) from product_skus sku
   left join colors color on color.tenant_id = $1 and color.id = sku.color_id and color.name ${IS_SPLIT}
   left join sizes size on size.tenant_id = $1 and size.id = sku.size_id and size.name ${IS_SPLIT}
   where sku.tenant_id = $1 and sku.product_business_id = products.business_id
     and sku.is_latest and not sku.is_deleted)`

const IS_SAID = 'length(name) > 1 and strpos(upper($2), upper(name)) > 0'
/** Also called by a part of their name: 李姐 for 李姐童装, and 东街 for 东街分店. */
const IS_PARTLY_SAID = 'length(name) > 1 and (strpos($2, name) > 0 or name ~* $3)'
/** Recognisers write names as they sound. */
const IS_HEARD = "length(name) > 2 and strpos($6, nullif(pinyin, '')) > 0"
/** A part says nothing where hundreds have it: half of all may be called 服饰. */
const IS_PARTNER_MEANT = `(${IS_PARTLY_SAID} or ${IS_HEARD})
  order by (strpos($2, name) > 0 or ${IS_HEARD}) is not true, strpos($2, left(name, 2)) = 0 limit 200`

const NAMED = [
  ['colors', 'colors', `name ${IS_SPLIT}`],
  ['sizes', 'sizes', true],
  ['categories', 'product_categories', IS_SAID],
  ['customers', 'customers', IS_PARTNER_MEANT],
  ['suppliers', 'suppliers', IS_PARTNER_MEANT],
  ['shops', 'shops', true],
  ['clerks', 'users', IS_PARTLY_SAID],
] as const

/** Stored with "__" between number and name, shown with "/"; many shops have only one of the two. */
export function readProductCode(code: string): ProductWords {
  const [first = '', ...rest] = code.split(new RegExp(`${CODE_SEPARATOR}|[/\\s]+`))
  if (/\d/.test(first)) return { number: first.toUpperCase(), name: rest.join('') }
  return { number: '', name: [first, ...rest].join('') }
}

/** What people call garments that have finer names. */
const KINDS: Readonly<Record<string, RegExp>> = {
  毛衣: /(?:针织|套头)衫$/,
  大衣: /长外套$/,
  连衣裙: /(?:茶歇|衬衫|背心)裙$/,
  衣服: /[衫衣套恤]$/,
  上衣: /[衫衣恤]$/,
}

/** A 气质格纹套头衫 is a 格纹套头衫 and a 套头衫, and people leave out the middle, too: a 帆布手提包 is a 帆布包. */
export function isCalled({ name }: Pick<ProductWords, 'name'>, said: string): boolean {
  const [title, wanted] = [titleOf(name), titleOf(said)]
  if (KINDS[wanted]?.test(title)) return true
  if (title.endsWith(wanted) || (wanted.length > 1 && title.includes(wanted))) return true
  if (wanted.length < 3 || !title.endsWith(wanted.slice(-1))) return false
  const left = [...title].reduce((rest, it) => (rest.startsWith(it) ? rest.slice(1) : rest), wanted)
  return left === ''
}

/** A shop may have thousands of goods, and each is compared with all that may be a name. */
const titleOf = rememberByText((name) => withoutEnding(name).toUpperCase().replace('衬衣', '衬衫'))

/** 裙 for 裙子, 包 for 包包, and 格纹 for 格子 */
export function withoutEnding(name: string): string {
  return name.replace(/(?<=[裤裙袜鞋帽])子$|(?<=包)包$/, '').replace('格子', '格纹')
}
