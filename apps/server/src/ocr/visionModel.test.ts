/*
 * Runs the reader against a small HTTP server on this machine that plays the chat endpoint and
 * hands out prepared answers in the order of the requests. The first read uses two of them, a
 * table and then a mapping of its columns; the second read gets text without a table.
 */
import { createServer } from 'node:http'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createVisionReader } from './visionModel'

const answers = [
  '这是表格：\n| 编码 | 品名 | 规格型号 | 入仓 | 含税价 |\n|:--|---|---|---|---|\n| K100 | 卫衣 | 加绒 | 3 | 58 |',
  '{"styleColumn":"编码","quantityColumn":"入仓","priceColumn":"含税价","nameColumns":["品名","规格型号"]}',
]
const asked: string[] = []

/** Somebody's cloud. */
const cloud = createServer(async (request, response) => {
  let body = ''
  for await (const part of request) body += part
  asked.push(`${request.headers.authorization} ${body}`)
  // The request has been pushed already, so the first one finds answer 0; from the third on there
  // is only the text without a table.
  const content = answers[asked.length - 1] ?? '图中没有表格'
  response.end(JSON.stringify({ choices: [{ message: { content } }] }))
})
beforeAll(() => new Promise<void>((resolve) => cloud.listen(0, '127.0.0.1', resolve)))
afterAll(() => cloud.close())

it('has a model read the photo, and asks again for columns of other names', async () => {
  const address = cloud.address()
  const port = typeof address === 'object' ? address?.port : undefined
  const url = `http://127.0.0.1:${port}/v1/chat/completions`
  const reader = createVisionReader({ url, model: 'eye', key: 'secret' })
  // Two pixels of four channels each make the 8 bytes.
  const photo = { width: 2, height: 1, data: new Uint8Array(8).fill(255) }
  const table = await reader.read(photo)
  expect(typeof table === 'object' && table.cells.map(({ text }) => text).join(' ')).toBe(
    '款号 名称 数量 单价 K100 卫衣加绒 3 58',
  )
  expect(asked[0]).toMatch(/^Bearer secret .*"model":"eye".*data:image\/jpeg;base64,/)
  // 款号 isn't asked for, as 编码 already passes for it.
  expect(asked[1]).toContain('仍然缺少的标准列：数量、单价')
  expect(await reader.read(photo)).toBeUndefined()
})
