/** Text searches over the fields that are configured for a kind of record. */

import { keywordContainsCjk } from '@corvane/shared/recognition'
import { canonicalPhoneNumber } from '@corvane/shared/records'
import { Q } from '@nozbe/watermelondb'
import { PinyinService } from './pinyin'
import { SEARCH_CONFIGS, type SearchConfig, type SearchEntity } from './searchConfigs'
import { buildTextContainsOr } from './textConditions'

export interface PinyinFallback {
  /** Finds more than is meant, for the filter to choose from. */
  readonly clause: Q.Clause
  readonly filter: <Row extends object>(rows: readonly Row[]) => readonly Row[]
}

export const QueryBuilder = {
  buildTextSearchClauses(entity: SearchEntity, keyword: string): Q.Clause | undefined {
    if (keyword.trim() === '') return undefined
    const { textFields }: SearchConfig = SEARCH_CONFIGS[entity]
    const written = buildTextContainsOr(textFields, keyword)
    const digits = canonicalPhoneNumber(keyword)
    return textFields.includes('phone') && /^\d+$/.test(digits)
      ? Q.or(written, holdsInPhone(digits))
      : written
  },

  /** For a name typed in pinyin or its initials, or in characters that only sound alike. */
  buildPinyinFallback(entity: SearchEntity, keyword: string): PinyinFallback | undefined {
    const { pinyinFallbackField, textFields }: SearchConfig = SEARCH_CONFIGS[entity]
    const [nameField = ''] = textFields
    const sound = soundOf(PinyinService.generate(keyword).full)
    if (!pinyinFallbackField || !/[a-z]/.test(sound)) return undefined
    const isChinese = keywordContainsCjk(keyword)
    // The letters of initials stand apart in the stored pinyin, in their order.
    const pattern = isChinese ? sound : [...sound].join('%')
    return {
      clause: Q.or(
        Q.where(pinyinFallbackField, Q.like(`%${pattern}%`)),
        Q.where(pinyinFallbackField, null),
        Q.where(pinyinFallbackField, ''),
      ),
      filter: (rows) =>
        rows.filter((row) => {
          const name = textOf(row, nameField)
          const stored = textOf(row, pinyinFallbackField)
          if (soundOf(stored || PinyinService.generate(name).full).includes(sound)) return true
          return !isChinese && soundOf(PinyinService.generate(name).initials).includes(sound)
        }),
    }
  },
}

/** Older partners have their phone as it was typed: +86 138-0000 1004. */
function holdsInPhone(digits: string): Q.Where {
  return Q.unsafeSqlExpr(`replace(replace(phone, ' ', ''), '-', '') LIKE '%${digits}%'`)
}

function soundOf(pinyin: string): string {
  return pinyin.toLowerCase().replace(/[^a-z0-9]/g, '')
}

function textOf(row: object, column: string): string {
  const value: unknown = Reflect.get(row, column)
  return typeof value === 'string' ? value : ''
}
