import type { Permission } from '@corvane/shared/records'
import { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { readToken } from '../accounts/identifyCaller'
import { idSchema, Refusal, readInput } from '../accounts/refusal'
import { changeInTurn, identifyPermitted, withPermission } from '../accounts/withCaller'
import type { Database, Sql } from '../database/database'
import type { Hints } from '../hints/hints'

/** Where changes are stored and who hears of them. */
export interface Changes {
  readonly database: Database
  readonly hints: Hints
}

type Change<Input> = (sql: Sql, caller: Caller, input: Input) => Promise<unknown>

/** What a request brings that names one record, creates one or changes one. */
export const namesRecord = z.object({ params: idSchema })
export const brings = <Body extends z.ZodType>(body: Body) => z.object({ body })
export const changesRecord = <Body extends z.ZodType>(body: Body) =>
  z.object({ params: idSchema, body })

/** A route that changes rows which the devices share: all of it or nothing, and the colleagues' devices pull it. */
export function changeRoute<Input>(
  { database, hints }: Changes,
  permission: Permission | readonly Permission[],
  schema: z.ZodType<Input>,
  change: Change<Input>,
) {
  return withPermission(database, permission, async (caller, request) => {
    const input = readInput(schema, request)
    if (input instanceof Refusal) return input
    const result = await changeInTurn(
      database,
      caller.tenantId,
      (sql) => identifyPermitted(sql, request, permission),
      (sql, current) => change(sql, current, input),
    )
    if (!(result instanceof Refusal)) {
      hints.announce({ tenantId: caller.tenantId, token: readToken(request) })
    }
    return result
  })
}
