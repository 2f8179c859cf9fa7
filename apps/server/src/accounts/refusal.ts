import { ERROR_MESSAGES, type ErrorCode } from '@corvane/shared/records'
import type { FastifyReply } from 'fastify'
import { z } from 'zod'
import { success } from '../http/envelope'

interface RefusalWords {
  /** Shown to the user; the code's own message unless given. */
  readonly message?: string
  readonly data?: unknown
  /** Of the feature itself, in place of the general one. */
  readonly code?: string
}

/** Why a request is not done. Devices act on the status and the code together, users read the message. */
export class Refusal {
  readonly code: string
  readonly message: string
  readonly data: unknown

  constructor(
    readonly status: number,
    code: ErrorCode,
    words: RefusalWords = {},
  ) {
    this.code = words.code ?? code
    this.message = words.message ?? ERROR_MESSAGES[code]
    this.data = words.data
  }
}

/** Sends what a handler gives back: a refusal, or the payload of a success. */
export function answer(reply: FastifyReply, result: unknown): FastifyReply {
  if (result === reply) return reply
  reply.header('cache-control', 'no-store')
  if (!(result instanceof Refusal)) return reply.send(success(result ?? {}))
  const { status, code, message, data } = result
  return reply.code(status).send({ success: false, code, message, data })
}

/** Of a path that names one record. */
export const idSchema = z.object({ id: z.guid() })

/** What a request brings, or the refusal that names its first fault. */
export function readInput<Input>(schema: z.ZodType<Input>, value: unknown): Input | Refusal {
  const read = schema.safeParse(value)
  if (read.success) return read.data
  const written = read.error.issues.find(({ message }) => /\p{Script=Han}/u.test(message))
  return new Refusal(400, 'VALIDATION_ERROR', written && { message: written.message })
}
