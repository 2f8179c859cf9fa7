import type { FastifyRequest } from 'fastify'

/** Where the asker reaches this server. */
export function serverAddress({ headers, protocol, host }: FastifyRequest): string {
  // Whoever invents these headers gets addresses that work for nobody.
  const isSecure = headers['x-forwarded-proto'] === 'https'
  return `${isSecure ? 'https' : protocol}://${host}`
}
