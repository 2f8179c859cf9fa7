/** The business's own names that occur in a sentence. Whatever people call goods and partners, they are there. */

import { CODE_SEPARATOR } from '@corvane/shared/catalog'
import { isUnsplitAttributeName } from '@corvane/shared/recognition'
import type { Sql } from '../../../database/database'

export interface ShopWords extends ReturnType<typeof listNames> {
  readonly products: readonly ProductWords[]
}

/** "26005" and "简约条纹翻领衬衫" */
export interface ProductWords {
  readonly number: string
  readonly name: string
  /** Yuan for a piece, where the shop has one. */
  readonly price?: number | undefined
  readonly cost?: number | undefined
  /** Pieces in a box. */
  readonly packRatio?: number | undefined
  /** In which it comes. Missing where nobody has looked. */
  readonly colors?: readonly string[] | undefined
  readonly sizes?: readonly string[] | undefined
}

/** Nothing for goods that the shop doesn't have. */
export type Known = ProductWords | undefined

/** Also knows the goods with these numbers, which stand on the screen. */
export type FindWords = (text: string, listed?: readonly string[]) => Promise<ShopWords>

type NameKind = (typeof NAMED)[number][0]

function listNames(namesOf: (kind: NameKind) => readonly string[]) {
  return {
    colors: namesOf('colors'),
    sizes: namesOf('sizes'),
    categories: namesOf('categories'),
    customers: namesOf('customers'),
    suppliers: namesOf('suppliers'),
    shops: namesOf('shops'),
    clerks: namesOf('clerks'),
  }
}

export const NO_WORDS: ShopWords = { products: [], ...listNames(() => []) }

/** By any two neighbouring characters of its name a product may be called (T恤), and by three digits of its number. */
const PART_OF_PRODUCT = /(?=([a-z\u4e00-\u9fff][\u4e00-\u9fff]|[a-z\d]{3}))/gi

type WordOptions = { readonly seesCosts?: boolean; readonly listed?: readonly string[] | undefined }

/** The same in one statement for all of them: a second trip to the database costs more than to look for everything. */
export async function findShopWords(
  sql: Sql,
  tenantId: string,
  text: string,
  { seesCosts = false, listed = [] }: WordOptions = {},
): Promise<ShopWords> {
  // "裤子" is every 阔腿裤.
  const found = [...text.matchAll(PART_OF_PRODUCT)].map(([, part = '']) => withoutEnding(part))
  const parts = [...new Set(found.map((part) => `%${part}%`))]
  const ofNames = parts.filter((part) => /[\u4e00-\u9fff]/.test(part))
  const rows = await sql.query<FoundWord>(
    `select 'products' as kind, code as name, json_strip_nulls(json_build_object('price', retail_price::float8,
         'cost', ${seesCosts ? 'cost_price::float8' : 'null'}, 'packRatio',
         (select max(pack_ratio) from product_unit_conversions pack where pack.tenant_id = $1
            and pack.product_business_id = products.business_id and not pack.is_deleted))) as known,
       case when ${IS_NUMBER_MEANT} or code ilike any (${listOf('$4')}) then ${SKUS} end as skus
       from products where tenant_id = $1 and is_latest and not is_deleted
         and (code ilike any (${PARTS}) or ${IS_NUMBER_MEANT})
     ${NAMED.map(
       ([kind, table, isMeant]) =>
         `union all select '${kind}', name, null, null from ${table}
            where tenant_id = $1 and not is_deleted and ${isMeant}`,
     ).join(' ')}`,
    [tenantId, text, ...[parts, ofNames, listed].map((names) => JSON.stringify(names))],
  )
  return {
    products: rows.flatMap(({ kind, name, known, skus }) =>
      kind === 'products'
        ? { ...readProductCode(name), ...known, ...(skus && readSkus(skus)) }
        : [],
    ),
    ...listNames((kind) => rows.flatMap((row) => (row.kind === kind ? row.name : []))),
  }
}

type Sku = readonly [color: string | null, size: string | null]

interface FoundWord {
  readonly kind: NameKind | 'products'
  readonly name: string
  readonly known: Pick<ProductWords, 'price' | 'cost' | 'packRatio'> | null
  readonly skus: readonly Sku[] | null
}

const listOf = (parameter: string) => `array(select jsonb_array_elements_text(${parameter}::jsonb))`
const PARTS = listOf('$3')
const NUMBER_OF_PRODUCT = `split_part(code, '${CODE_SEPARATOR}', 1)`
/** Of goods that stand there, and of goods 88, too, and the 26011 of "11款" and "011". */
const IS_NUMBER_MEANT = `(${NUMBER_OF_PRODUCT} = any (${listOf('$5')}) or length(${NUMBER_OF_PRODUCT}) > 1 and (strpos(upper($2), upper(${NUMBER_OF_PRODUCT})) > 0
   or strpos(translate($2, '号这那', '款'), right(${NUMBER_OF_PRODUCT}, 2) || '款') > 0
   or strpos($2, '0' || right(${NUMBER_OF_PRODUCT}, 2)) > 0 and ${NUMBER_OF_PRODUCT} like '%0__'))`
/** Of goods that may be meant only: three digits are in the numbers of half the shop. */
const SKUS = `(select json_agg(json_build_array(color.name, size.name)) from product_skus sku
   left join colors color on color.tenant_id = $1 and color.id = sku.color_id
   left join sizes size on size.tenant_id = $1 and size.id = sku.size_id
   where sku.tenant_id = $1 and sku.product_business_id = products.business_id
     and sku.is_latest and not sku.is_deleted)`

function readSkus(skus: readonly Sku[]): Pick<ProductWords, 'colors' | 'sizes'> {
  const namesAt = (place: 0 | 1) => {
    const names = new Set(skus.map((sku) => sku[place] ?? ''))
    return [...names].filter((name) => name !== '' && !isUnsplitAttributeName(name))
  }
  return { colors: namesAt(0), sizes: namesAt(1) }
}

const IS_SAID = 'length(name) > 1 and strpos($2, name) > 0'
/** Also called by a part of their name: 李姐 for 李姐童装, and 东街 for 东街分店. */
const IS_PARTLY_SAID = `length(name) > 1 and (strpos($2, name) > 0 or name ilike any (${PARTS}))`

const NAMED = [
  ['colors', 'colors', true],
  ['sizes', 'sizes', true],
  ['categories', 'product_categories', IS_SAID],
  ['customers', 'customers', IS_PARTLY_SAID],
  ['suppliers', 'suppliers', IS_PARTLY_SAID],
  ['shops', 'shops', IS_PARTLY_SAID],
  ['clerks', 'users', IS_PARTLY_SAID],
] as const

/** Stored with "__" between number and name, shown with "/"; many shops have only one of the two. */
export function readProductCode(code: string): ProductWords {
  const [first = '', ...rest] = code.split(new RegExp(`${CODE_SEPARATOR}|[/\\s]+`))
  return /\d/.test(first)
    ? { number: first.toUpperCase(), name: rest.join('') }
    : { number: '', name: [first, ...rest].join('') }
}

/** What people call garments that have finer names. */
const KINDS: Readonly<Record<string, RegExp>> = {
  毛衣: /(?:针织|套头)衫$/,
  大衣: /长外套$/,
  西装: /西装外套$/,
  连衣裙: /(?:茶歇|衬衫|背心)裙$/,
  衣服: /[衫衣套恤]$/,
  上衣: /[衫衣恤]$/,
}

/** A 气质格纹套头衫 is a 格纹套头衫 and a 套头衫, and people leave out the middle, too: a 帆布手提包 is a 帆布包. */
export function isCalled({ name }: Pick<ProductWords, 'name'>, said: string): boolean {
  const [title = '', wanted = ''] = [name, said].map((each) =>
    withoutEnding(each).toUpperCase().replace('衬衣', '衬衫'),
  )
  if (KINDS[wanted]?.test(title)) return true
  if (title.endsWith(wanted) || (wanted.length > 1 && title.includes(wanted))) return true
  const left = [...title].reduce((rest, it) => (rest.startsWith(it) ? rest.slice(1) : rest), wanted)
  return left === '' && wanted.length > 2 && title.endsWith(wanted.slice(-1))
}

/** 裙 for 裙子, 包 for 包包, and 格纹 for 格子 */
export function withoutEnding(name: string): string {
  return name.replace(/(?<=[裤裙袜鞋帽])子$|(?<=包)包$/, '').replace('格子', '格纹')
}
