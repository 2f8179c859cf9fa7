import { promisify } from 'node:util'
import { constants, gzip } from 'node:zlib'
import type { FastifyReply, FastifyRequest } from 'fastify'

const compress = promisify(gzip)
const SMALL = 4096

/** A first pull is 60 MB of rows that repeat each other: a shop's network carries a third of it in time. */
export async function compressAnswer(
  request: FastifyRequest,
  reply: FastifyReply,
  payload: unknown,
): Promise<unknown> {
  reply.header('vary', 'accept-encoding')
  const takesGzip = /\bgzip\b/.test(request.headers['accept-encoding'] ?? '')
  if (!takesGzip || typeof payload !== 'string' || payload.length < SMALL) return payload
  reply.header('content-encoding', 'gzip')
  // The quickest level already saves most of it.
  return compress(payload, { level: constants.Z_BEST_SPEED })
}
