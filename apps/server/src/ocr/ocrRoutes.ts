/** Reads photographed purchase slips, and gives browsers what they need to read by themselves. */

import { createReadStream } from 'node:fs'
import { ocrRecognizeBodySchema } from '@corvane/shared/recognition'
import { ENDPOINTS } from '@corvane/shared/records'
import type { FastifyInstance } from 'fastify'
import { Refusal, readInput } from '../accounts/refusal'
import { identifyPermitted, refuseBeforeBody, withPermission } from '../accounts/withCaller'
import type { Database } from '../database/database'
import { READER_FILES } from './readerFiles'
import { readPhoto } from './readPhoto'
import type { SlipReader } from './slipReader'

const RIGHT = 'goods.purchase.create'

/** Devices aim at two megabytes, and send what they can't make smaller all the same. */
const LARGEST_BODY = 8 * 1024 * 1024

export function addOcrRoutes(
  http: FastifyInstance,
  database: Database,
  reader: SlipReader | undefined,
): void {
  const reading = new Set<string>()
  http.addHook('onClose', () => reader?.close())
  http.post(
    ENDPOINTS.ocr.recognize,
    {
      bodyLimit: LARGEST_BODY,
      onRequest: refuseBeforeBody((request) => identifyPermitted(database, request, RIGHT)),
    },
    withPermission(database, RIGHT, async ({ userId }, request) => {
      if (!reader) {
        return new Refusal(503, 'SERVICE_UNAVAILABLE', { message: '服务器没有开启单据识别' })
      }
      const input = readInput(ocrRecognizeBodySchema, request.body)
      if (input instanceof Refusal) return input
      if (reading.has(userId)) return refuseBusy()
      reading.add(userId)
      try {
        const photo = await readPhoto(input.image)
        if (!photo) {
          return new Refusal(400, 'VALIDATION_ERROR', { message: '图片无法读取，请重新拍摄' })
        }
        const table = await reader.read(photo)
        if (table === 'busy') return refuseBusy()
        return table ?? new Refusal(422, 'VALIDATION_ERROR', { message: '未识别到表格' })
      } finally {
        reading.delete(userId)
      }
    }),
  )
  for (const [name, path] of Object.entries(READER_FILES)) {
    http.get(
      `${ENDPOINTS.ocr.readerFiles}/${name}`,
      { config: { forAnyVersion: true } },
      (_request, reply) =>
        reply
          .type(TYPES[name.slice(name.lastIndexOf('.'))] ?? 'application/octet-stream')
          .header('cache-control', 'public, max-age=604800')
          .send(createReadStream(path)),
    )
  }
}

const TYPES: Readonly<Record<string, string>> = {
  '.js': 'text/javascript',
  '.mjs': 'text/javascript',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
}

function refuseBusy(): Refusal {
  return new Refusal(503, 'SERVICE_UNAVAILABLE', { message: '正在识别其他单据，请稍后再试' })
}
