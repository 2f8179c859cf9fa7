import { parseOcrTableResponse } from '@corvane/shared/recognition'
import { afterAll, beforeAll, expect, it, test } from 'vitest'
import type { SignedIn } from '../accounts/signIn'
import { startTestServer, type TestServer } from '../accounts/testServer'
import { addOcrRoutes } from './ocrRoutes'
import { createSlipReader } from './slipReader'
import { photographSlip, type SlipLook } from './testSlip'

/** A machine that runs everything else at the same time needs it. */
const PATIENCE = 60_000

const GOODS = [
  ['款号', '名称', '颜色', '尺码', '数量', '单价', '金额'],
  ['K100', '卫衣', '红色', 'M', '3', '58', '174'],
  ['K100', '卫衣', '红色', 'L', '2', '58', '116'],
  ['T8806', '圆领短袖', '白色', 'XL', '10', '39.5', '395'],
  ['26020', '连衣裙', '黑色', 'M', '7', '120', '840'],
  ['W33', '阔腿裤', '卡其', 'L', '1', '99', '99'],
]

let server: TestServer
let buyer: SignedIn

beforeAll(async () => {
  server = await startTestServer((http, database) =>
    addOcrRoutes(http, database, createSlipReader(300_000)),
  )
  buyer = await server.register('13800000001')
})
afterAll(() => server.close())

const recognize = (image: string) =>
  server.ask('POST', '/api/ocr/recognize', { token: buyer.token, body: { image } })

async function readTable(image: string): Promise<string[][]> {
  const { rows, cells, metadata } = parseOcrTableResponse(await recognize(image))
  expect(metadata.confidence).toBeGreaterThan(0.95)
  return Array.from({ length: rows }, (_, row) =>
    cells.filter(({ startRow }) => startRow === row).map(({ text }) => text),
  )
}

test.each<[string, SlipLook]>([
  ['printed without lines', {}],
  ['ruled and tilted', { isRuled: true, tilt: -3 }],
  ['lying on its side', { tilt: 91 }],
  ['of book print', { print: 'book' }],
])(
  'a slip %s is read as it was written',
  async (_name, look) => {
    expect(await readTable(await photographSlip(GOODS, look))).toEqual(GOODS)
  },
  PATIENCE,
)

it(
  'gives each line the code that was written once, and leaves out what isn’t known',
  async () => {
    const slip = [
      ['货号', '颜色', '单位', '数量', '单价'],
      ['K100', '红色', '件', '3', '58'],
      ['', '蓝色', '件', '5', '58'],
    ]
    expect(await readTable(await photographSlip(slip))).toEqual([
      ['货号', '颜色', '数量', '单价'],
      ['K100', '红色', '3', '58'],
      ['K100', '蓝色', '5', '58'],
    ])
  },
  PATIENCE,
)

test.each([
  ['an address, which is never fetched', 'http://127.0.0.1/slip.jpg', 400],
  ['no picture', 'data:image/png;base64,aGVsbG8=', 400],
  ['nothing', '', 400],
])('%s is refused in words', async (_name, image, status) => {
  expect(await recognize(image)).toMatchObject({ status, message: /\p{Script=Han}/u })
})

it(
  'says that there is no table',
  async () => {
    const answer = await recognize(await photographSlip([['谢谢惠顾']]))
    expect(answer).toMatchObject({ status: 422, message: '未识别到表格' })
  },
  PATIENCE,
)
