/** Finds names that sound like Chinese characters which were heard or typed for others. */

import { sqlText } from '@corvane/shared/ledger'
import { expandCjkCharPinyinVariants, normalizeCjkSearchKeyword } from '@corvane/shared/recognition'
import type { Model, Query } from '@nozbe/watermelondb'
import { type FieldsOf, fetchFields } from '../../database/queries/fields'

interface SpokenRow extends Model {
  readonly pinyin: string | null
}

/** To compare sounds takes long: only the names in which most of the characters may be heard get that far. */
const MOST_COMPARED = 500

/** The rows in whose stored pinyin at least one character of the text may be heard, or that have none stored. */
export async function fetchRowsThatSoundLike<
  Row extends SpokenRow,
  Field extends keyof Row & string,
>(
  query: Query<Row>,
  fields: readonly (Field | 'pinyin')[],
  text: string,
): Promise<readonly FieldsOf<Row, Field | 'pinyin'>[]> {
  const characters = [...new Set(normalizeCjkSearchKeyword(text))]
  const sounds = characters.map(expandCjkCharPinyinVariants).filter(({ length }) => length > 0)
  if (sounds.length === 0) return []
  const heard = sounds.map((variants) => `(${variants.map(isHeardSql).join(' or ')})`).join(' + ')
  const order = `order by case when "pinyin" > '' then ${heard} else 0.5 end desc, "created_at" desc`
  const rows = await fetchFields(query, fields, `${order} limit ${MOST_COMPARED}`)
  return rows.filter((row) => {
    const pinyin = String(row.pinyin ?? '').toLowerCase()
    return pinyin === '' || sounds.flat().some((sound) => pinyin.includes(sound))
  })
}

function isHeardSql(sound: string): string {
  return `"pinyin" like ${sqlText(`%${sound}%`)}`
}
