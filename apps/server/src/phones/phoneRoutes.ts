/** What phones install: newer code for the application that they have, and the whole application for Android. */

import { mkdir } from 'node:fs/promises'
import { resolve } from 'node:path'
import fastifyStatic from '@fastify/static'
import type { FastifyInstance } from 'fastify'
import { CODE_FOLDER, findSignedCode } from './newerCode'

/** Whoever runs the server puts the package there. */
const PACKAGE_FOLDER = 'apk'

export function addPhoneRoutes(http: FastifyInstance, dataFolder: string): void {
  /** Anybody can say that code crashes, as often as they like. */
  const told = new Set<string>()
  http.get(`/${CODE_FOLDER}`, async ({ headers, log }, reply) => {
    const version = String(headers['expo-runtime-version'])
    const code = await findSignedCode(dataFolder, version)
    reply.headers({ 'expo-protocol-version': '1', 'cache-control': 'no-store' })
    if (!code) return reply.code(204).send()
    // The phone went back to the code before, and nobody else would hear of it. It names replaced code, too.
    if (headers['expo-recent-failed-update-ids']?.includes(code.id) && !told.has(code.id)) {
      told.add(code.id)
      log.warn({ version }, 'The newest code crashes on a phone')
    }
    return reply
      .header('expo-signature', `sig="${code.signature}"`)
      .type('application/expo+json')
      .send(code.description)
  })
  http.register(async (routes) => {
    for (const folder of [CODE_FOLDER, PACKAGE_FOLDER]) {
      const root = resolve(dataFolder, folder)
      await mkdir(root, { recursive: true })
      const options = { root, prefix: `/${folder}/`, preCompressed: true, decorateReply: false }
      await routes.register(fastifyStatic, options)
    }
  })
}
