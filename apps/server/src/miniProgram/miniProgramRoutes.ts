/** The mini-program in which a shop's customers look at goods and order, as far as this server knows of it. */

import { ENDPOINTS } from '@corvane/shared/records'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import type { Caller } from '../accounts/caller'
import { idSchema, Refusal, readInput } from '../accounts/refusal'
import { withCaller, withPermission } from '../accounts/withCaller'
import type { Database } from '../database/database'
import { openAddressSigner } from '../http/signedAddresses'
import { endBinding, RIGHT_TO_INVITE, readBinding } from './bindings'
import { addCustomerRoutes } from './customerRoutes'
import { addCustomerOrderRoutes } from './requestRoutes'
import { addTicketRoutes } from './ticketRoutes'

/**
 * The paths are taken from the shared records, so this server and whatever else uses them agree on
 * one spelling.
 */
const { wechatMpAvailability, wechatMpCustomers } = ENDPOINTS.system
const BINDING = `${wechatMpCustomers}/:id/binding`

interface MiniProgram {
  /** Opens it; without one there is none. */
  readonly pageUrl: string | undefined
  readonly mediaFolder: string
}

/**
 * Returns before the signed-address routes exist: they wait inside a plugin that Fastify runs
 * while it gets ready.
 */
export function addMiniProgramRoutes(
  http: FastifyInstance,
  database: Database,
  { pageUrl, mediaFolder }: MiniProgram,
): void {
  addInvitationRoutes(http, database, pageUrl)
  addCustomerOrderRoutes(http, database)
  // A plugin of its own, since opening the signer has to be awaited and this function is not
  // async. Customer and ticket routes share the one signer.
  http.register(async (routes) => {
    const signer = await openAddressSigner(mediaFolder)
    addCustomerRoutes(routes, database, signer)
    addTicketRoutes(routes, database, signer)
  })
}

function addInvitationRoutes(
  http: FastifyInstance,
  database: Database,
  pageUrl: string | undefined,
): void {
  http.get(
    wechatMpAvailability,
    withCaller(database, () =>
      pageUrl
        ? { available: true, reason: 'ready' }
        : { available: false, reason: 'not_configured' },
    ),
  )
  // Makes the handler for all three binding routes. The change, if there is one, is awaited before
  // the binding is read, so the answer shows the state after it; GET passes none and only reads.
  const ofCustomer =
    (change?: (caller: Caller, customerId: string) => Promise<void>) =>
    async (caller: Caller, { params }: FastifyRequest) => {
      // Comes before the id is looked at, so without a page address nothing is changed either, not
      // even by DELETE.
      if (!pageUrl) {
        return new Refusal(503, 'SERVICE_UNAVAILABLE', { message: '小程序暂未开通' })
      }
      const customer = readInput(idSchema, params)
      if (customer instanceof Refusal) return customer
      await change?.(caller, customer.id)
      return readBinding(database, caller, customer.id, pageUrl)
    }
  const end = (caller: Caller, customerId: string) => endBinding(database, caller, customerId)
  http.get(BINDING, withPermission(database, RIGHT_TO_INVITE, ofCustomer()))
  http.delete(BINDING, withPermission(database, RIGHT_TO_INVITE, ofCustomer(end)))
  // Does the same as DELETE: the binding ends, and the answer is what is read afterwards.
  http.post(BINDING, withPermission(database, RIGHT_TO_INVITE, ofCustomer(end)))
}
