import { generateId } from '../catalog/codes/ids'

/** None can be mistaken for another when a number is read out or copied by hand. */
const DIGITS = '0123456789ABCDEFGHJKMNPQRSTVWXYZ'

/**
 * Such as SO-260718-7K3QD9. Devices without a network can't agree on numbers, so the end is random: one pair
 * of sales in a billion of the same day gets the same.
 */
export function generateBillNo(prefix: string, now = new Date()): string {
  const day = [now.getFullYear() % 100, now.getMonth() + 1, now.getDate()]
  const date = day.map((part) => String(part).padStart(2, '0')).join('')
  return `${prefix}-${date}-${randomDigits(6)}`
}

function randomDigits(count: number): string {
  const random = Number.parseInt(generateId().slice(0, 8), 16)
  const digits = Array.from({ length: count }, (_, place) =>
    DIGITS.charAt(Math.floor(random / DIGITS.length ** place) % DIGITS.length),
  )
  return digits.join('')
}
