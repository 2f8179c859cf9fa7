import { hasAnyPermission, type Permission, permissionDeniedMessage } from '@corvane/shared/records'
import type { FastifyReply, FastifyRequest } from 'fastify'
import type { Database, Sql } from '../database/database'
import { takeStamps } from '../database/stamps'
import type { Caller } from './caller'
import { identifyCaller, identifyMember } from './identifyCaller'
import type { Member } from './members'
import { answer, Refusal } from './refusal'

/** Gives back the payload of the answer or a `Refusal`; or the reply, when it was sent already. */
type Handler<Who> = (who: Who, request: FastifyRequest, reply: FastifyReply) => unknown
type Route = (request: FastifyRequest, reply: FastifyReply) => Promise<FastifyReply>

/** A route for signed-in users, in a shop of theirs. */
export function withCaller(database: Database, handler: Handler<Caller>): Route {
  return identified((request) => identifyCaller(database, request), handler)
}

/** The same for those who hold the permission, or one of several, in that shop. */
export function withPermission(
  database: Database,
  permission: Permission | readonly Permission[],
  handler: Handler<Caller>,
): Route {
  return identified((request) => identifyPermitted(database, request, permission), handler)
}

export async function identifyPermitted(
  sql: Sql,
  request: FastifyRequest,
  permission: Permission | readonly Permission[],
): Promise<Caller | Refusal> {
  const caller = await identifyCaller(sql, request)
  const accepted = typeof permission === 'string' ? [permission] : permission
  if (caller instanceof Refusal || hasAnyPermission(caller.permissions, accepted)) return caller
  return new Refusal(403, 'AUTH_UNAUTHORIZED', { message: permissionDeniedMessage(accepted) })
}

/** For routes that take large bodies: whoever may not send one is turned away before it is read. */
export function refuseBeforeBody(
  identify: (request: FastifyRequest) => Promise<Caller | Refusal>,
): (request: FastifyRequest, reply: FastifyReply) => Promise<void> {
  return async (request, reply) => {
    const caller = await identify(request)
    if (caller instanceof Refusal) answer(reply, caller)
  }
}

/** A route about the user's own account, whichever shop the device names. */
export function withMember(database: Database, handler: Handler<Member>): Route {
  return identified((request) => identifyMember(database, request), handler)
}

/**
 * Changes a business while nobody else does: what is checked still holds when it is stored. Whoever waits for that may
 * be dismissed or signed out meanwhile, so they are identified anew.
 */
export function changeInTurn<Who, Result>(
  database: Database,
  tenantId: string,
  identify: (sql: Sql) => Promise<Who | Refusal>,
  change: (sql: Sql, who: Who) => Promise<Result>,
): Promise<Result | Refusal> {
  return database.transaction(async (sql) => {
    await takeStamps(sql, tenantId, 0)
    const who = await identify(sql)
    return who instanceof Refusal ? who : change(sql, who)
  })
}

function identified<Who>(
  identify: (request: FastifyRequest) => Promise<Who | Refusal>,
  handler: Handler<Who>,
): Route {
  return async (request, reply) => {
    const who = await identify(request)
    return answer(reply, who instanceof Refusal ? who : await handler(who, request, reply))
  }
}
