/** What needs services outside this server. Until one is connected, devices are told so and go on without. */

import type { FastifyInstance } from 'fastify'
import { success } from '../http/envelope'

export function addOutsideRoutes(http: FastifyInstance): void {
  // There is never a newer bundle than the one that came with the application.
  http.get('/hot-updater/*', (_request, reply) =>
    reply.header('cache-control', 'no-store').send(success(null)),
  )
}
