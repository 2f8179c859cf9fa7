/** A business with two shops and people in each of its roles, on a server with the system's routes. */

import {
  type AddStaffResult,
  parseAddStaffResult,
  parseAuthLoginResponseData,
  parseSystemRoleList,
  type SystemRoleCode,
} from '@corvane/shared/records'
import type { SignedIn } from '../accounts/signIn'
import {
  type AddRoutes,
  type Answer,
  startTestServer,
  type TestServer,
} from '../accounts/testServer'
import type { Hints } from '../hints/hints'
import { addSyncRoutes } from '../sync/syncRoutes'
import { addSystemRoutes } from './systemRoutes'

/**
 * The sessions, shop ids and helpers that openTestBusiness hands to a test, all bound to one
 * server.
 */
export interface TestBusiness {
  readonly server: TestServer
  readonly owner: SignedIn
  /** Works in the first shop only. */
  readonly manager: SignedIn
  /**
   * Hired as 'salesperson' in the first shop.
   */
  readonly clerk: SignedIn
  /** The owner of another business. */
  readonly stranger: SignedIn
  readonly firstShop: string
  readonly secondShop: string
  /** By which sessions the changes came that other devices were told of. */
  readonly announced: readonly string[]
  /**
   * The path goes without '/api', which is put in front: '/system/roles' asks for
   * '/api/system/roles'.
   */
  ask(who: SignedIn, method: string, path: string, body?: unknown): Promise<Answer>
  /**
   * Knows the roles that existed when the business was opened, and gives 'none' for a code that
   * isn't among them.
   */
  roleId(code: SystemRoleCode): string
  hire(phone: string, role: SystemRoleCode, shopId: string): Promise<AddStaffResult>
  signIn(phone: string): Promise<SignedIn>
}

/**
 * Builds the business through the server's own routes, so the order counts: the owner registers
 * before the roles can be read, and people are hired before they sign in. A test can mount further
 * routes with addRoutes.
 */
export async function openTestBusiness(addRoutes: AddRoutes = () => {}): Promise<TestBusiness> {
  // Handed out as this same array, so it goes on growing while the test runs.
  const announced: string[] = []
  const hints: Hints = {
    // A change that came without a token is noted as an empty string.
    announce: ({ token = '' }) => announced.push(token),
    connect: () => () => {},
  }
  const server = await startTestServer((http, database) => {
    addSystemRoutes(http, database, hints)
    addSyncRoutes(http, database, hints)
    addRoutes(http, database)
  })
  const owner = await server.register('13800000001')
  const stranger = await server.register('13800000002')
  const ask: TestBusiness['ask'] = (who, method, path, body) =>
    server.ask(method, `/api${path}`, { token: who.token, body })
  const roles = parseSystemRoleList(await ask(owner, 'GET', '/system/roles'))
  const roleId = (code: SystemRoleCode) => roles.find((role) => role.code === code)?.id ?? 'none'

  // The owner does the hiring, whoever the test is about. The name ends in the phone's last digit,
  // so a phone ending in 3 becomes 员工3.
  async function hire(phone: string, role: SystemRoleCode, shopId: string) {
    const shopRoles = [{ shopId, roleId: roleId(role), isDefault: true }]
    const colleague = { phone, name: `员工${phone.slice(-1)}`, shopRoles }
    return parseAddStaffResult(await ask(owner, 'POST', '/system/staff', colleague))
  }
  async function signIn(phone: string): Promise<SignedIn> {
    const body = { phone, code: await server.receiveCode(phone) }
    return parseAuthLoginResponseData(await server.ask('POST', '/api/auth/sms/login', { body }))
  }

  const firstShop = owner.user.shopId
  await ask(owner, 'POST', '/system/shops', { name: '二店' })
  // The owner's first session was taken before this shop existed, so a new sign-in is needed to
  // see it. Index 1 relies on the first shop being listed first.
  const secondShop = (await signIn('13800000001')).user.shops[1]?.id ?? 'none'
  await hire('13800000003', 'manager', firstShop)
  await hire('13800000004', 'salesperson', firstShop)
  return {
    server,
    owner,
    manager: await signIn('13800000003'),
    clerk: await signIn('13800000004'),
    stranger,
    firstShop,
    secondShop,
    announced,
    ask,
    roleId,
    hire,
    signIn,
  }
}
