import type { FastifyRequest } from 'fastify'

export interface LogStream {
  write(line: string): void
}

/**
 * Logs what went wrong, by a fixed list of fields: headers, bodies, query strings and the values of
 * a failed statement may hold tokens and customers' data.
 */
export function logOptions(stream: LogStream = process.stderr) {
  return {
    level: 'warn',
    stream,
    serializers: {
      req: (request: FastifyRequest) => ({
        method: request.method,
        path: request.url.split('?', 1)[0],
      }),
      err: (error: Error) => ({
        type: error.name,
        message: error.message,
        stack: fullStack(error),
      }),
    },
  }
}

function fullStack(error: Error): string {
  const stack = error.stack ?? String(error)
  return error.cause instanceof Error ? `${stack}\ncaused by ${fullStack(error.cause)}` : stack
}
