/** How texts, amounts and times stand on a receipt. Every width is in columns. */

import {
  formatPrintQuantityTotal,
  isPrintedInPacks,
  type PackFields,
} from '@corvane/shared/catalog'
import { formatCurrencyCompact, safeAdd } from '@corvane/shared/money'
import { DELETED_PARTNER_SUFFIX } from '@corvane/shared/records'
import { formatDateTime } from '../../ui/dates'
import { getDisplayWidth } from './width'

/** As much of its beginning as fits. */
export function truncate(text: string, width: number): string {
  let room = width
  let end = 0
  for (const character of text) {
    room -= getDisplayWidth(character)
    if (room < 0) break
    end += character.length
  }
  return text.slice(0, end)
}

export function padRight(text: string, width: number): string {
  return truncate(text, width) + blanks(width - getDisplayWidth(text))
}

export function padLeft(text: string, width: number): string {
  return blanks(width - getDisplayWidth(text)) + truncate(text, width)
}

export function centerText(text: string, width: number): string {
  const left = Math.floor((width - getDisplayWidth(text)) / 2)
  return padRight(blanks(left) + text, width)
}

/** Anywhere, when there is no more room. */
export function wrapTextToLineWidth(text: string, width: number): readonly string[] {
  return wrap(text, width, (head) => head)
}

/** After a comma, a semicolon or a blank where there is one. */
export function wrapFooterText(text: string, width: number): readonly string[] {
  return wrap(text, width, (head) => /^.*[,，;；\t ]/u.exec(head)?.[0] ?? head)
}

/** The mark of a deleted partner is never broken. */
export function wrapDeletedPartnerText(text: string, width: number): readonly string[] {
  if (!text.endsWith(DELETED_PARTNER_SUFFIX)) return wrapFooterText(text, width)
  if (getDisplayWidth(text) <= width) return [text]
  const name = text.slice(0, -DELETED_PARTNER_SUFFIX.length).trimEnd()
  const lines = wrapTextToLineWidth(name, width)
  const last = `${lines.at(-1) ?? ''} ${DELETED_PARTNER_SUFFIX}`
  return getDisplayWidth(last) <= width
    ? [...lines.slice(0, -1), last]
    : [...lines, DELETED_PARTNER_SUFFIX]
}

/** With the wide sign, which every printer knows. */
export function formatMoney(amount: number): string {
  return formatCurrencyCompact(amount).replace('¥', '￥')
}

/** Of all lines, in pieces. */
export function formatQuantityTotal(
  lines: readonly (PackFields & { readonly quantity: number })[],
): string {
  return formatPrintQuantityTotal(
    safeAdd(...lines.map(({ quantity }) => quantity)),
    lines.some((line) => isPrintedInPacks(line, [line.quantity])),
  )
}

/** "2024/03/05 14:07" */
export function formatPrintedTime(date: Date): string {
  return formatDateTime(date).replaceAll('-', '/')
}

function wrap(text: string, width: number, cut: (head: string) => string): readonly string[] {
  return text.split(/\r\n|\n|\r/u).flatMap((line) => {
    const lines: string[] = []
    let rest = line
    while (rest) {
      const head = truncate(rest, width)
      const taken = head === rest ? head : cut(head)
      // Not even one character has room.
      if (!taken) break
      lines.push(taken)
      rest = rest.slice(taken.length)
    }
    return lines
  })
}

function blanks(count: number): string {
  return ' '.repeat(Math.max(0, count))
}
