/*
 * Binds the HTTP endpoints for staff, invitations, roles, shops and permissions to the functions
 * that do the work. Reads go through withPermission and query the database directly, whereas
 * writes go through changeRoute, which gets the hints as well and hands its handler an sql to work
 * with. Each changeRoute call names a permission and how the request is read: brings for a body,
 * namesRecord for an id, changesRecord for both. The handlers only pick arguments, and what the
 * called function returns, a Refusal included, is passed back.
 */
import {
  addStaffSchema,
  createShopSchema,
  ENDPOINTS,
  PERMISSION_TREE,
  roleInputSchema,
  updateShopSchema,
  updateStaffSchema,
  updateStaffShopRolesSchema,
} from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import { readInvitations } from '../accounts/invitations'
import { Refusal, readInput } from '../accounts/refusal'
import { withPermission } from '../accounts/withCaller'
import type { Database } from '../database/database'
import type { Hints } from '../hints/hints'
import { brings, type Changes, changeRoute, changesRecord, namesRecord } from './changeRoute'
import { readStaff } from './colleagues'
import { hire } from './hiring'
import { createRole, deleteRole, readRole, readRoles, updateRole } from './roles'
import { addSettingRoutes } from './settingRoutes'
import { replaceShopRoles } from './shopRoles'
import { createShop, readShops, renameShop } from './shops'
import { dismiss, updateStaff } from './staff'
import { withdraw } from './tenantInvitations'

/** Whoever places staff chooses among the shops and roles. */
const PLACES_STAFF = ['settings.staff.create', 'settings.staff.edit'] as const

export function addSystemRoutes(http: FastifyInstance, database: Database, hints: Hints): void {
  // One object carries what the writing routes need. The setting routes get the database alone,
  // without the hints.
  const changes = { database, hints }
  addStaffRoutes(http, changes)
  addInvitationRoutes(http, changes)
  addRoleRoutes(http, changes)
  addShopRoutes(http, changes)
  addSettingRoutes(http, database)
}

function addStaffRoutes(http: FastifyInstance, changes: Changes): void {
  const { database } = changes
  const path = ENDPOINTS.system.staff
  http.get(
    path,
    withPermission(database, 'settings.staff.view', ({ tenantId }) =>
      readStaff(database, tenantId),
    ),
  )
  http.post(
    path,
    changeRoute(changes, 'settings.staff.create', brings(addStaffSchema), (sql, caller, { body }) =>
      hire(sql, caller, body),
    ),
  )
  http.patch(
    `${path}/:id`,
    changeRoute(
      changes,
      'settings.staff.edit',
      changesRecord(updateStaffSchema),
      (sql, caller, { params, body }) => updateStaff(sql, caller, params.id, body),
    ),
  )
  // Unlike the PATCH above, this hands over the whole list of shop roles and nothing else from the
  // body.
  http.put(
    `${path}/:id/shop-roles`,
    changeRoute(
      changes,
      'settings.staff.edit',
      changesRecord(updateStaffShopRolesSchema),
      (sql, caller, { params, body }) => replaceShopRoles(sql, caller, params.id, body.shopRoles),
    ),
  )
  http.delete(
    `${path}/:id`,
    changeRoute(changes, 'settings.staff.delete', namesRecord, (sql, caller, { params }) =>
      dismiss(sql, caller, params.id),
    ),
  )
}

function addInvitationRoutes(http: FastifyInstance, changes: Changes): void {
  const { database } = changes
  const path = ENDPOINTS.system.invitations
  // The list is wrapped in an object, so the client reads it from the field invitations.
  http.get(
    path,
    withPermission(database, 'settings.staff.view', async ({ tenantId }) => ({
      invitations: await readInvitations(database, { tenantId }),
    })),
  )
  // Withdrawing takes the permission to create staff, not the one to delete them: an invitation
  // isn't a colleague yet.
  http.delete(
    `${path}/:id`,
    changeRoute(changes, 'settings.staff.create', namesRecord, (sql, caller, { params }) =>
      withdraw(sql, caller, params.id),
    ),
  )
}

function addRoleRoutes(http: FastifyInstance, changes: Changes): void {
  const { database } = changes
  const path = ENDPOINTS.system.roles
  // Shared by the list and the single role, so that both open to the same people. The permission
  // tree further down takes settings.role.view alone.
  const view = ['settings.role.view', ...PLACES_STAFF] as const
  http.get(
    path,
    withPermission(database, view, ({ tenantId }) => readRoles(database, tenantId)),
  )
  http.get(
    `${path}/:id`,
    withPermission(database, view, ({ tenantId }, request) => {
      // withPermission passes on the raw request, so the id has to be read here. The Refusal must
      // be returned before input.params is touched, because it has no params.
      const input = readInput(namesRecord, request)
      return input instanceof Refusal ? input : readRole(database, tenantId, input.params.id)
    }),
  )
  http.post(
    path,
    changeRoute(changes, 'settings.role.create', brings(roleInputSchema), (sql, caller, { body }) =>
      createRole(sql, caller, body),
    ),
  )
  // Takes the same schema as creation, so an edit sends a role in the same shape as a new one.
  http.put(
    `${path}/:id`,
    changeRoute(
      changes,
      'settings.role.edit',
      changesRecord(roleInputSchema),
      (sql, caller, { params, body }) => updateRole(sql, caller, params.id, body),
    ),
  )
  http.delete(
    `${path}/:id`,
    changeRoute(changes, 'settings.role.delete', namesRecord, (sql, caller, { params }) =>
      deleteRole(sql, caller, params.id),
    ),
  )
  // Answers with a constant, so the handler needs neither the tenant nor a query.
  http.get(
    ENDPOINTS.system.permissions,
    withPermission(database, 'settings.role.view', () => PERMISSION_TREE),
  )
}

function addShopRoutes(http: FastifyInstance, changes: Changes): void {
  const { database } = changes
  const path = ENDPOINTS.system.shops
  http.get(
    path,
    withPermission(database, ['settings.merchant.view', ...PLACES_STAFF], ({ tenantId }) =>
      readShops(database, tenantId),
    ),
  )
  // Creating and renaming a shop share settings.merchant.edit, whereas staff and roles have a
  // create permission of their own.
  http.post(
    path,
    changeRoute(
      changes,
      'settings.merchant.edit',
      brings(createShopSchema),
      (sql, caller, { body }) => createShop(sql, caller, body),
    ),
  )
  http.patch(
    `${path}/:id`,
    changeRoute(
      changes,
      'settings.merchant.edit',
      changesRecord(updateShopSchema),
      (sql, caller, { params, body }) => renameShop(sql, caller, params.id, body),
    ),
  )
}
