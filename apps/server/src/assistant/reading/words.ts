/** The business's own names that occur in a sentence. Whatever people call goods and partners, they are there. */

import { CODE_SEPARATOR } from '@corvane/shared/catalog'
import type { Sql } from '../../database/database'

export interface ShopWords {
  readonly products: readonly ProductWords[]
  readonly colors: readonly string[]
  readonly sizes: readonly string[]
  readonly categories: readonly string[]
  readonly customers: readonly string[]
  readonly suppliers: readonly string[]
  readonly shops: readonly string[]
  readonly clerks: readonly string[]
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
}

export type FindWords = (text: string) => Promise<ShopWords>

export const NO_WORDS: ShopWords = {
  products: [],
  colors: [],
  sizes: [],
  categories: [],
  customers: [],
  suppliers: [],
  shops: [],
  clerks: [],
}

/** By any two neighbouring characters of its name a product may be called (T恤), and by three digits of its number. */
const PART_OF_PRODUCT = /(?=([a-z\u4e00-\u9fff][\u4e00-\u9fff]|[a-z\d]{3}))/gi

interface WordOptions {
  readonly seesCosts?: boolean
}

/** The same in one statement for all of them: a second trip to the database costs more than to look for everything. */
export async function findShopWords(
  sql: Sql,
  tenantId: string,
  text: string,
  { seesCosts = false }: WordOptions = {},
): Promise<ShopWords> {
  // "裤子" is every 阔腿裤.
  const found = [...text.matchAll(PART_OF_PRODUCT)].map(([, part = '']) =>
    part.replace(/^([裤裙袜鞋帽])子$/, '$1'),
  )
  const parts = new Set(found.map((part) => `%${part}%`))
  const rows = await sql.query<FoundWord>(
    `select 'products' as kind, code as name, retail_price::float8 as price, cost_price::float8 as cost,
       (select max(pack_ratio)::int from product_unit_conversions pack where pack.tenant_id = $1
          and pack.product_business_id = products.business_id and not pack.is_deleted) as pack_ratio
       from products where tenant_id = $1 and is_latest and not is_deleted and code ilike any (${PARTS})
     ${NAMED.map(
       ([kind, table]) =>
         `union all select '${kind}', name, null, null, null from ${table}
            where tenant_id = $1 and not is_deleted and length(name) > 1 and (strpos($2, name) > 0
              ${PEOPLE.has(kind) ? `or name ilike any (${PARTS})` : ''})`,
     ).join(' ')}
     union all select 'colors', name, null, null, null from colors where tenant_id = $1 and not is_deleted
     union all select 'sizes', name, null, null, null from sizes where tenant_id = $1 and not is_deleted`,
    [tenantId, text, JSON.stringify([...parts])],
  )
  const named = (kind: keyof ShopWords) =>
    rows.flatMap((row) => (row.kind === kind ? [row.name] : []))
  return {
    products: rows.flatMap(({ kind, name, price, cost, pack_ratio: packRatio }) => {
      const known = {
        price: price ?? undefined,
        cost: (seesCosts ? cost : null) ?? undefined,
        packRatio: packRatio ?? undefined,
      }
      return kind === 'products' ? [{ ...readProductCode(name), ...known }] : []
    }),
    colors: named('colors'),
    sizes: named('sizes'),
    categories: named('categories'),
    customers: named('customers'),
    suppliers: named('suppliers'),
    shops: named('shops'),
    clerks: named('clerks'),
  }
}

interface FoundWord {
  readonly kind: keyof ShopWords
  readonly name: string
  readonly price: number | null
  readonly cost: number | null
  readonly pack_ratio: number | null
}

const PARTS = 'array(select jsonb_array_elements_text($3::jsonb))'

/** Also called by a part of their name: 李姐 for 李姐童装, and 东街 for 东街分店. */
const PEOPLE: ReadonlySet<keyof ShopWords> = new Set(['customers', 'suppliers', 'clerks', 'shops'])

const NAMED = [
  ['categories', 'product_categories'],
  ['customers', 'customers'],
  ['suppliers', 'suppliers'],
  ['shops', 'shops'],
  ['clerks', 'users'],
] as const

/** Stored with "__" between number and name, shown with "/"; many shops have only one of the two. */
export function readProductCode(code: string): ProductWords {
  const [first = '', ...rest] = code.split(new RegExp(`${CODE_SEPARATOR}|[/\\s]+`))
  return /\d/.test(first)
    ? { number: first.toUpperCase(), name: rest.join('') }
    : { number: '', name: [first, ...rest].join('') }
}
