import { z } from 'zod'

/**
 * A strict record with rules about several of its fields. Each rule is named by the code that the
 * model reads when the rule is broken, and they wait until every field is right by itself.
 */
export function ruledRecord<Fields extends z.core.$ZodLooseShape>(
  fields: Fields,
  brokenRules: Readonly<
    Record<string, (record: z.output<z.ZodObject<Fields, z.core.$strict>>) => boolean>
  >,
) {
  return z.strictObject(fields).superRefine((record, context) => {
    if (context.issues.length > 0) return
    for (const [code, isBroken] of Object.entries(brokenRules)) {
      if (isBroken(record)) context.addIssue(code)
    }
  })
}
