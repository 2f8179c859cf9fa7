/** Which versions of the application may still be used. */

import { z } from 'zod'
import { createApiSuccessSchema } from '../envelope'

/** Major, minor and patch. */
export type AppVersion = readonly [number, number, number]

export const APP_VERSION_POLICY_API_PATH = '/system/app-version-policy'

export function normalizeAppVersion(text: string): AppVersion | undefined {
  const parts = text.trim().split('.')
  if (parts.length > 3 || !parts.every((part) => /^[0-9]+$/.test(part))) return undefined
  const [major = 0, minor = 0, patch = 0] = parts.map(Number)
  return [major, minor, patch]
}

/** Grows with each version, as a phone's does: 1.4.2 is 10402. */
export function buildNumberOf(version: string): number {
  const [major, minor, patch] = normalizeAppVersion(version) ?? [0, 0, 1]
  return major * 10_000 + minor * 100 + patch
}

export function compareAppVersions(first: string, second: string): -1 | 0 | 1 | undefined {
  const a = normalizeAppVersion(first)
  const b = normalizeAppVersion(second)
  if (!a || !b) return undefined
  const difference = a[0] - b[0] || a[1] - b[1] || a[2] - b[2]
  if (difference === 0) return 0
  return difference < 0 ? -1 : 1
}

/** A minimum that can't be read blocks nobody. */
export function isAppVersionAtLeast(current: string, minimum?: string | null): boolean {
  if (!minimum) return true
  if (!normalizeAppVersion(current)) return false
  return compareAppVersions(current, minimum) !== -1
}

export const marketingVersionStringSchema = z
  .string()
  .refine((text) => normalizeAppVersion(text) !== undefined, 'Invalid marketing version')

export const appVersionPolicyDataSchema = z.object({
  minVersion: marketingVersionStringSchema.optional(),
  recommendedVersion: marketingVersionStringSchema.optional(),
  message: z.string().min(1).optional(),
  suggestedMessage: z.string().min(1).optional(),
})

export type AppVersionPolicy = z.infer<typeof appVersionPolicyDataSchema>

export const appVersionPolicyResponseSchema = createApiSuccessSchema(appVersionPolicyDataSchema)
