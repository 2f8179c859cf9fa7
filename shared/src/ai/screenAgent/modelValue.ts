/** Checks what the language model wrote, and says what is wrong with it without repeating it. */

import type { z } from 'zod'

export interface ModelValueIssue {
  /** "missing_field", or the schema library's own code. */
  readonly code: string
  readonly path: readonly PropertyKey[]
  readonly message: string
  /** The names of unknown fields. */
  readonly keys?: readonly string[]
  /** Types, where the type is wrong. */
  readonly expected?: string
  readonly received?: string
}

type CheckedModelValue<Value> =
  | { readonly ok: true; readonly value: Value }
  | { readonly ok: false; readonly issues: readonly ModelValueIssue[] }

export function checkModelValue<Value>(
  schema: z.ZodType<Value>,
  value: unknown,
): CheckedModelValue<Value> {
  // The input tells a missing field from a wrong one; it goes no further than this file.
  const { success, data, error } = schema.safeParse(value, { reportInput: true })
  return success ? { ok: true, value: data } : { ok: false, issues: error.issues.map(describe) }
}

export function typeNameOf(value: unknown): string {
  if (value === null) return 'null'
  return Array.isArray(value) ? 'array' : typeof value
}

function describe(issue: z.core.$ZodIssue): ModelValueIssue {
  return {
    code: issue.input === undefined ? 'missing_field' : issue.code,
    path: [...issue.path],
    message: issue.message,
    ...(issue.code === 'unrecognized_keys' && { keys: [...issue.keys] }),
    ...(issue.code === 'invalid_type' && {
      expected: issue.expected,
      received: typeNameOf(issue.input),
    }),
  }
}
