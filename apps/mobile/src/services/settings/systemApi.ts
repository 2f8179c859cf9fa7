/** What the device asks the server about a business as a whole. */

import {
  type addStaffSchema,
  ENDPOINTS,
  type PurchasePricingConfig,
  type PurchasePricingSettings,
  parseAddStaffResult,
  parseHangtagCaptureSettings,
  parseListTenantInvitationsResponse,
  parseNewArrivalsHomeSettings,
  parsePackUnitSettings,
  parsePurchasePricingSettings,
  parseSpecAxisLabelsSettings,
  parseSystemPrintSettings,
  parseSystemRole,
  parseSystemRoleList,
  parseSystemShopList,
  parseSystemStaffList,
  parseWechatMpAvailability,
  type roleInputSchema,
  type SettingEditQuery,
  type updateStaffSchema,
  type updateStaffShopRolesSchema,
} from '@corvane/shared/records'
import type { z } from 'zod'
import { apiClient, type RestRequest, requestJson } from '../network/restClient'

/** On whose behalf a request goes out, when that may no longer be who is signed in at that moment. */
export type RequestOrigin = Pick<RestRequest, 'headers' | 'sessionToken'>

/**
 * Both calls answer with the whole setting as the server now has it, and that answer is what gets
 * kept. Edit may ask for less than Value. Such an endpoint still fits loadSetting, which sends the
 * kept Value as it is, as long as Value has all the fields of Edit.
 */
export interface SettingsEndpoint<Value, Edit = Value> {
  readonly fetch: (origin?: RequestOrigin) => Promise<Value>
  readonly send: (
    edit: Edit,
    origin?: RequestOrigin & { readonly params?: SettingEditQuery },
  ) => Promise<Value>
}

type NewStaff = z.infer<typeof addStaffSchema>
type StaffChanges = z.infer<typeof updateStaffSchema>
type StaffShopRoles = z.infer<typeof updateStaffShopRolesSchema>['shopRoles']

/**
 * The type before parsing, where fields with a schema default may be left out; z.infer gives the
 * type after it.
 */
type RoleInput = z.input<typeof roleInputSchema>

const { system } = ENDPOINTS
/**
 * Without "as const" the method would widen to string and no longer fit a request's type.
 */
const CREATE_ROLE = { url: system.roles, method: 'POST' } as const
/**
 * Built outside the client, because both the endpoint and getSpecAxisLabelsSettings below use it.
 */
const specAxisLabels = settingsEndpoint(system.specAxisLabelsSettings, parseSpecAxisLabelsSettings)

export const systemApiClient = {
  specAxisLabels,
  getSpecAxisLabelsSettings: () => specAxisLabels.fetch(),
  /** Each shop has its own. */
  purchasePricing: settingsEndpoint<PurchasePricingSettings, PurchasePricingConfig>(
    system.purchasePricingSettings,
    parsePurchasePricingSettings,
  ),
  hangtagCapture: settingsEndpoint(system.hangtagCaptureSettings, parseHangtagCaptureSettings),
  newArrivalsHome: settingsEndpoint(system.newArrivalsHomeSettings, parseNewArrivalsHomeSettings),
  packUnit: settingsEndpoint(system.packUnitSettings, parsePackUnitSettings),
  printSettings: settingsEndpoint(system.printSettings, parseSystemPrintSettings),

  async getWechatMpAvailability() {
    return parseWechatMpAvailability(await ask({ url: system.wechatMpAvailability }))
  },

  async listStaff(params?: RestRequest['params']) {
    return parseSystemStaffList(await ask({ url: system.staff, params }))
  },

  async addStaff(staff: NewStaff) {
    return parseAddStaffResult(await ask({ url: system.staff, method: 'POST', body: staff }))
  },

  // The answer's body is dropped unread, so a caller that wants to show the result has to list the
  // staff again.
  async updateStaff(id: string, changes: StaffChanges): Promise<void> {
    await ask({ url: staffPath(id), method: 'PATCH', body: changes })
  },

  async deleteStaff(id: string): Promise<void> {
    await ask({ url: staffPath(id), method: 'DELETE' })
  },

  async listRoles() {
    return parseSystemRoleList(await ask({ url: system.roles }))
  },

  // Without an id the role is created by a POST to the collection; with one, a PUT goes to that
  // role's own path. Both answers are parsed as a single role.
  async saveRole(role: RoleInput, id?: string) {
    const request = id === undefined ? CREATE_ROLE : { url: rolePath(id), method: 'PUT' as const }
    return parseSystemRole(await ask({ ...request, body: role }))
  },

  async deleteRole(id: string): Promise<void> {
    await ask({ url: rolePath(id), method: 'DELETE' })
  },

  /** All shops of the business, also those where the user doesn't work. */
  async listShops() {
    return parseSystemShopList(await ask({ url: system.shops }))
  },

  /** Sent to people who have not answered yet. */
  async listInvitations() {
    return parseListTenantInvitationsResponse(await ask({ url: system.invitations })).data
      .invitations
  },

  async withdrawInvitation(id: string): Promise<void> {
    await ask({ url: `${system.invitations}/${encodeURIComponent(id)}`, method: 'DELETE' })
  },

  // The roles go out wrapped in an object, the shape of updateStaffShopRolesSchema, from which
  // their type is taken.
  async updateShopRoles(id: string, shopRoles: StaffShopRoles): Promise<void> {
    await ask({ url: `${staffPath(id)}/shop-roles`, method: 'PUT', body: { shopRoles } })
  },
}

/**
 * Makes the pair of calls for one setting, which share a path: a plain request reads it and a PUT
 * writes it.
 */
function settingsEndpoint<Value, Edit = Value>(
  url: string,
  parse: (body: unknown) => Value,
): SettingsEndpoint<Value, Edit> {
  return {
    // Spreading an undefined origin adds nothing, and the request then carries no headers or
    // session token of its own.
    fetch: async (origin) => parse(await ask({ url, ...origin })),
    // The origin of a waiting edit also brings the query params with its age. The answer goes
    // through the same parse as a fetch, so the server has to return the full setting and not just
    // the edited fields.
    send: async (edit, origin) => parse(await ask({ url, method: 'PUT', body: edit, ...origin })),
  }
}

/**
 * Encoding keeps an id within one path segment: "a/b" becomes "a%2Fb" and can't reach another
 * route.
 */
function staffPath(id: string): string {
  return `${system.staff}/${encodeURIComponent(id)}`
}

function rolePath(id: string): string {
  return `${system.roles}/${encodeURIComponent(id)}`
}

/**
 * Returns unknown, so that a body has to pass a parser before its fields can be used.
 */
function ask(request: RestRequest): Promise<unknown> {
  return requestJson(apiClient, request)
}
