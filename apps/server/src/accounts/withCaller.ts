import { hasAnyPermission, permissionDeniedMessage } from '@corvane/shared/records'
import type { FastifyReply, FastifyRequest } from 'fastify'
import type { Database } from '../database/database'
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
  permission: string | readonly string[],
  handler: Handler<Caller>,
): Route {
  const accepted = typeof permission === 'string' ? [permission] : permission
  return withCaller(database, (caller, request, reply) => {
    if (hasAnyPermission(caller.permissions, accepted)) return handler(caller, request, reply)
    const message = permissionDeniedMessage(accepted)
    return new Refusal(403, 'AUTH_UNAUTHORIZED', { message })
  })
}

/** A route about the user's own account, whichever shop the device names. */
export function withMember(database: Database, handler: Handler<Member>): Route {
  return identified((request) => identifyMember(database, request), handler)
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
