/** Which rows of a book a question is about, as a condition in SQL. */

import { sqlText } from '@corvane/shared/ledger'
import { type FilterWord, isProductNumber } from '../../reading/questions/questionWords'
import type { BookName } from './topic'

/** Two colours are either; a colour and a size are both. */
export function whereMeant(book: BookName, filters: readonly FilterWord[]): string {
  const kinds = [...new Set(filters.map(({ by }) => by))]
  const conditions = kinds.map((kind) => {
    const own = filters.filter(({ by }) => by === kind)
    return `(${own.map((filter) => conditionOf(book, filter)).join(' or ')})`
  })
  return conditions.join(' and ') || 'true'
}

function conditionOf(book: BookName, { by, value }: FilterWord): string {
  const text = sqlText(value)
  switch (by) {
    case 'product':
      // 2600 is a number of its own, and no beginning of 26001.
      return isProductNumber(value)
        ? `(upper(split_part(product, '/', 1)) = ${text})`
        : value
            .split(' ')
            .map((part) => `strpos(upper(product), ${sqlText(part)}) > 0`)
            .join(' and ')
    case 'color':
      return `rtrim(color, '色') = any(string_to_array(${sqlText(value.replace(/色(?=、|$)/g, ''))}, '、'))`
    case 'customer':
    case 'clerk':
      // Goods know their sale, and the sale whose it is.
      if (book === 'sold_goods')
        return `bill_no in (select bill_no from sales where ${by} = ${text})`
      return book === 'sales' ? `${by} = ${text}` : `partner = ${text}`
    case 'supplier':
      return book === 'purchases' ? `supplier = ${text}` : `partner = ${text}`
    default:
      return `${by} = ${text}`
  }
}
