/** Phone numbers as they are typed and shown. */

import { z } from 'zod'

/** A mobile number of mainland China. */
export const CHINA_PHONE_REGEX = /^1[3-9]\d{9}$/

export const phoneSchema = z
  .string()
  .regex(CHINA_PHONE_REGEX, '手机号格式不正确')
  .describe('手机号')
export const optionalPhoneSchema = phoneSchema.optional().describe('手机号')

/** 138 1234 5678; anything but 11 characters stays as it was typed. */
export function formatPhoneNumber(text: string): string {
  const digits = unformatPhoneNumber(text)
  if (digits.length !== 11) return text
  return `${digits.slice(0, 3)} ${digits.slice(3, 7)} ${digits.slice(7)}`
}

export function unformatPhoneNumber(text: string): string {
  return text.replace(/\s/g, '')
}

/**
 * As it is stored and compared: a mobile number without +86 and without what stands between its digits. Another
 * spelling of it would be a second customer.
 */
export function canonicalPhoneNumber(text: string): string {
  const typed = unformatPhoneNumber(text.normalize('NFKC'))
  const mobile = typed.replaceAll('-', '').replace(/^(\+|00)?86/, '')
  return validateChinesePhone(mobile) ? mobile : typed
}

/** Whether typing on can still lead to a mobile number. */
export function isPartialPhoneNumber(text: string): boolean {
  return text === '' || /^1\d{0,10}$/.test(text)
}

export function validateChinesePhone(text: string): boolean {
  return CHINA_PHONE_REGEX.test(text)
}
