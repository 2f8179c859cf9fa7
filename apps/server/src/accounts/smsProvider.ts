import type { AppEnv } from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import type { SmsProvider } from './smsCodes'
import { addSmsOutbox } from './smsOutbox'

/** Codes appear on this machine only while developing; in production they need someone to carry them. */
export function chooseSmsProvider(
  http: FastifyInstance,
  environment: AppEnv,
): SmsProvider | undefined {
  return environment === 'production' ? undefined : addSmsOutbox(http)
}
