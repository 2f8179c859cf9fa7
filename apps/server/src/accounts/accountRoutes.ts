import {
  ENDPOINTS,
  loginSchema,
  passwordStrengthSchema,
  registerSchema,
  resetPasswordSchema,
  sendSmsCodeSchema,
  smsLoginSchema,
} from '@corvane/shared/records'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { z } from 'zod'
import type { Database, Sql } from '../database/database'
import { identifyMember, namedShop, readToken } from './identifyCaller'
import { acceptInvitation, declineInvitation, hasColleagues, readInvitations } from './invitations'
import type { Member } from './members'
import { setFirstPassword } from './passwords'
import { describeUser } from './profile'
import { answer, idSchema, Refusal, readInput } from './refusal'
import { resetPassword } from './resetPassword'
import { readSessionStatus, type ServerAbilities } from './sessionStatus'
import { closeSession, readSession } from './sessions'
import { registerBySms, signInByPassword, signInBySms } from './signIn'
import { type SmsProvider, sendSmsCode } from './smsCodes'
import { accessForStrangers } from './strangers'
import { deleteUser } from './users'
import { changeInTurn, withMember } from './withCaller'

const { auth } = ENDPOINTS
const passwordSchema = z.object({ password: passwordStrengthSchema })

/** Without a provider nobody can ask for an SMS code. */
export function addAccountRoutes(
  http: FastifyInstance,
  database: Database,
  provider: SmsProvider | undefined,
  abilities: ServerAbilities,
): void {
  http.register(async (routes) => {
    addSignInRoutes(routes, database, provider)
    addOwnAccountRoutes(routes, database, abilities)
    addInvitationRoutes(routes, database)
  })
}

/** Of phones, names and passwords. To bring a million characters into one form takes a second, and strangers may ask for it. */
const LARGEST_BODY = 16 * 1024

function addSignInRoutes(
  http: FastifyInstance,
  database: Database,
  provider: SmsProvider | undefined,
): void {
  // Also of all that follow here.
  http.addHook('onRoute', (route) => {
    route.bodyLimit = LARGEST_BODY
  })
  const accessFrom = accessForStrangers(database)
  /** A route for those who are not signed in yet. */
  const open = <Input>(
    schema: z.ZodType<Input>,
    handler: (access: Database, input: Input, address: string, token?: string) => Promise<unknown>,
  ) => {
    return async (request: FastifyRequest, reply: FastifyReply) => {
      const input = readInput(schema, request.body)
      if (input instanceof Refusal) return answer(reply, input)
      const address = networkOf(request.ip)
      return answer(reply, await handler(accessFrom(address), input, address, readToken(request)))
    }
  }
  http.post(auth.login, open(loginSchema, signInByPassword))
  http.post(
    auth.sendSmsCode,
    open(sendSmsCodeSchema, (access, { phone }, address) =>
      sendSmsCode(access, { phone, address, provider, inside: database }),
    ),
  )
  http.post(auth.smsLogin, open(smsLoginSchema, signInBySms))
  http.post(auth.smsRegister, open(registerSchema, registerBySms))
  http.post(
    auth.resetPassword,
    open(resetPasswordSchema, (access, input, address, token) =>
      resetPassword(access, { ...input, address, token }),
    ),
  )
  http.post(auth.logout, async (request, reply) => {
    const token = readToken(request)
    // Invented tokens share one question; deleting each would keep every shop waiting.
    if (token && (await readSession(database, token))) await closeSession(database, token)
    return answer(reply, {})
  })
}

function addOwnAccountRoutes(
  http: FastifyInstance,
  database: Database,
  abilities: ServerAbilities,
): void {
  http.post(
    auth.setInitialPassword,
    withMember(database, async (member, { body, ip }) => {
      const input = readInput(passwordSchema, body)
      if (input instanceof Refusal) return input
      return setFirstPassword(database, member, { ...input, address: networkOf(ip) })
    }),
  )
  http.get(
    auth.sessionStatus,
    withMember(database, (member) => readSessionStatus(database, member, abilities)),
  )
  http.get(
    auth.profile,
    withMember(database, (member, request) => {
      const user = describeUser(member, namedShop(member, request)?.id)
      return user instanceof Refusal ? user : { user }
    }),
  )
  http.delete(auth.deleteAccount, changeMember(database, deleteAccount))
}

function addInvitationRoutes(http: FastifyInstance, database: Database): void {
  http.get(
    auth.invitations,
    withMember(database, async ({ phone }) => ({
      invitations: await readInvitations(database, { phone }),
    })),
  )
  const answers = { accept: acceptInvitation, decline: declineInvitation }
  for (const [name, answerInvitation] of Object.entries(answers)) {
    http.post(
      `${auth.invitations}/:id/${name}`,
      changeMember(database, async (sql, member, { params }) => {
        const input = readInput(idSchema, params)
        if (input instanceof Refusal) return new Refusal(404, 'INVITATION_NOT_FOUND')
        return answerInvitation(sql, member, input.id)
      }),
    )
  }
}

/** A route by which users stay in their business or leave it; nobody joins it meanwhile. */
function changeMember(
  database: Database,
  change: (sql: Sql, member: Member, request: FastifyRequest) => Promise<unknown>,
) {
  return withMember(database, ({ tenantId }, request) =>
    changeInTurn(
      database,
      tenantId,
      (sql) => identifyMember(sql, request),
      (sql, member) => change(sql, member, request),
    ),
  )
}

/** An owner can't leave a staff behind that nobody manages. */
async function deleteAccount(sql: Sql, member: Member): Promise<Refusal | undefined> {
  if (member.isSuperAdmin && (await hasColleagues(sql, member))) {
    const message = '企业中还有其他成员，请先移除员工再注销账号'
    return new Refusal(409, 'INVALID_STATUS_TRANSITION', { message })
  }
  await deleteUser(sql, member.tenantId, member.userId)
  return undefined
}

/** A home has all addresses of IPv6 that begin with the same four groups, but for the last two digits of these. */
function networkOf(address: string): string {
  if (address.includes('.')) return address
  const groups = address.replace('::', ':0:0:0:0:').split(':', 4)
  return groups.join(':').replace(/[^:]{1,2}$/, '')
}
