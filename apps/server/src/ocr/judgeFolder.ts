/**
 * `npx tsx apps/server/src/ocr/judgeFolder.ts FOLDER` reads all photos of slips in the folder and tells of each cell how
 * it came out: right, marked for the user, or wrong. Beside NAME.jpg or NAME.png stands NAME.json with what the slip
 * lists: {"products":[{"code":"K100","name":"","price":39.5,"variants":[{"colour":"红","size":"M","pieces":1}]}]}.
 * Where it names no colour or size, that text is empty.
 */

import { readdirSync, readFileSync } from 'node:fs'
import { join, parse } from 'node:path'
import { z } from 'zod'
import { readPhoto } from './readPhoto'
import { createSlipReader } from './slipReader'
import { judgeSlip } from './testWholesalers'

const slipSchema = z.object({
  products: z.array(
    z.object({
      code: z.string(),
      name: z.string().default(''),
      price: z.number(),
      variants: z.array(z.object({ colour: z.string(), size: z.string(), pieces: z.number() })),
    }),
  ),
})

const [folder = '.'] = process.argv.slice(2)
const reader = createSlipReader()
const counts = { products: new Map<string, number>(), cells: new Map<string, number>() }
const count = (kind: keyof typeof counts, judgement: string) =>
  counts[kind].set(judgement, (counts[kind].get(judgement) ?? 0) + 1)

for (const file of readdirSync(folder).filter((own) => /\.(jpe?g|png)$/.test(own))) {
  const { name, ext } = parse(file)
  const slip = slipSchema.parse(JSON.parse(readFileSync(join(folder, `${name}.json`), 'utf8')))
  const type = ext === '.png' ? 'png' : 'jpeg'
  const bytes = readFileSync(join(folder, file)).toString('base64')
  const photo = await readPhoto(`data:image/${type};base64,${bytes}`)
  const table = photo && (await reader.read(photo))
  console.log(`\n${name}${typeof table === 'object' ? '' : ': refused, since no table was found'}`)
  if (typeof table !== 'object') {
    for (const _ of slip.products) count('products', 'refused')
    continue
  }
  for (const { judgement, product, cells } of judgeSlip([table], slip)) {
    count('products', judgement)
    for (const cell of cells) count('cells', cell.judgement)
    const faults = cells.filter((cell) => cell.judgement !== 'right')
    console.log(`  ${judgement}: ${product}`)
    for (const { judgement: how, cell } of faults) console.log(`    ${how}: ${cell}`)
  }
}
await reader.close()
for (const [kind, judged] of Object.entries(counts)) console.log(kind, Object.fromEntries(judged))
