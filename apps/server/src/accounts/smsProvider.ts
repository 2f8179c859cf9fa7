import type { FastifyInstance } from 'fastify'
import type { SmsProvider } from './smsCodes'
import { addSmsOutbox } from './smsOutbox'

/** Codes appear on this machine only while developing; in production they need someone to carry them. */
export function chooseSmsProvider(
  http: FastifyInstance,
  environment: string | undefined,
): SmsProvider | undefined {
  return environment === 'production' ? undefined : addSmsOutbox(http)
}
