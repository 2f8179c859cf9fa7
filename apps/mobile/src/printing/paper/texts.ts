/** How texts, amounts and times stand on a receipt. */

import { formatCurrencyCompact } from '@corvane/shared/money'

/** In columns: a Chinese character takes two of them, a Latin letter or a digit one. */
export function getDisplayWidth(text: string): number {
  return [...text].reduce((width, character) => width + (isNarrow(character) ? 1 : 2), 0)
}

/** With the wide sign, which every printer knows. */
export function formatMoney(amount: number): string {
  return formatCurrencyCompact(amount).replace('¥', '￥')
}

/** "2024/03/05 14:07" */
export function formatDate(date: Date): string {
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  const day = [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())]
  return `${day.join('/')} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}

function isNarrow(character: string): boolean {
  return (character.codePointAt(0) ?? 0) < 0x80
}
