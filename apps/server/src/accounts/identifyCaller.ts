import { REQUEST_HEADERS, USER_STATUS } from '@corvane/shared/records'
import type { FastifyRequest } from 'fastify'
import type { Sql } from '../database/database'
import type { Caller } from './caller'
import type { Member } from './members'
import { Refusal } from './refusal'
import { readSessions } from './sessions'

/** All that tells who asks. */
type Request = Pick<FastifyRequest, 'headers'>

/**
 * Who a request comes from and which shop it works in. The shop that it names must be one of the user's;
 * a request that names none works in the default shop.
 */
export async function identifyCaller(sql: Sql, request: Request): Promise<Caller | Refusal> {
  return callerOf(await identifyMember(sql, request), request)
}

/** The same for several requests, in their order. */
export async function identifyCallers(
  sql: Sql,
  requests: readonly Request[],
): Promise<readonly (Caller | Refusal)[]> {
  const members = await readSessions(
    sql,
    requests.flatMap((request) => readToken(request) ?? []),
  )
  return requests.map((request) => callerOf(memberOf(request, members), request))
}

/** The signed-in user alone: a device whose shop was taken away must still learn that it was. */
export async function identifyMember(sql: Sql, request: Request): Promise<Member | Refusal> {
  const token = readToken(request)
  return memberOf(request, token ? await readSessions(sql, [token]) : new Map())
}

function memberOf(request: Request, members: ReadonlyMap<string, Member>): Member | Refusal {
  const token = readToken(request)
  if (!token) return new Refusal(401, 'AUTH_REQUIRED')
  const member = members.get(token)
  if (!member) return new Refusal(401, 'AUTH_EXPIRED')
  if (member.isDeleted) return new Refusal(403, 'AUTH_USER_DELETED')
  if (member.status === USER_STATUS.DISABLED) return new Refusal(403, 'AUTH_USER_DISABLED')
  return member
}

function callerOf(member: Member | Refusal, request: Request): Caller | Refusal {
  if (member instanceof Refusal) return member
  const shop = request.headers[REQUEST_HEADERS.shopId]
    ? namedShop(member, request)
    : member.shops[0]
  if (!shop) return new Refusal(403, 'AUTH_UNAUTHORIZED', { message: '您没有此门店的权限' })
  return {
    userId: member.userId,
    tenantId: member.tenantId,
    shopId: shop.id,
    isSuperAdmin: member.isSuperAdmin,
    permissions: shop.role.permissions,
    permissionsByShop: Object.fromEntries(
      member.shops.map(({ id, role }) => [id, role.permissions]),
    ),
  }
}

export function readToken(request: Request): string | undefined {
  return /^Bearer (\S+)$/i.exec(request.headers.authorization ?? '')?.[1]
}

export function namedShop(member: Member, request: Request) {
  return member.shops.find(({ id }) => id === request.headers[REQUEST_HEADERS.shopId])
}
