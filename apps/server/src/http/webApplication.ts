import { existsSync } from 'node:fs'
import { basename, extname, join, resolve } from 'node:path'
import fastifyStatic from '@fastify/static'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { failure } from './envelope'

/** The bundler writes the hash of a file's content into its name, all but index.html's. */
const HASH_IN_NAME = /[.-][0-9a-f]{32}\./

/**
 * Serves the exported application, if there is one; its own paths, such as /orders/12, all open
 * index.html.
 */
export function addWebApplication(http: FastifyInstance, webRoot: string): boolean {
  if (!existsSync(join(webRoot, 'index.html'))) {
    http.setNotFoundHandler((_request, reply) => sendNotFound(reply))
    return false
  }
  http.register(fastifyStatic, {
    root: resolve(webRoot),
    preCompressed: true,
    cacheControl: false,
    dotfiles: 'ignore',
    setHeaders: (response, path) => {
      response.setHeader('vary', 'accept-encoding')
      response.setHeader('cache-control', cacheControl(path))
    },
  })
  http.setNotFoundHandler((request, reply) =>
    isPage(request) ? reply.code(200).sendFile('index.html') : sendNotFound(reply),
  )
  return true
}

function sendNotFound(reply: FastifyReply): FastifyReply {
  return reply.code(404).send(failure('NOT_FOUND', '请求的内容不存在'))
}

function cacheControl(path: string): string {
  return HASH_IN_NAME.test(basename(path)) ? 'public, max-age=31536000, immutable' : 'no-cache'
}

function isPage({ method, url }: FastifyRequest): boolean {
  const path = url.split('?', 1)[0] ?? ''
  const isRead = method === 'GET' || method === 'HEAD'
  return isRead && !/^\/api(\/|$)/.test(path) && extname(path) === ''
}
