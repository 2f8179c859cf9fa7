/** Has a vision model read the slip, and a second question answered where it names the columns in words of its own. */

import {
  applyPurchaseOcrDeepseekSoleNameAsStyleFallback,
  getPurchaseOcrTableHeaders,
  type OcrTableData,
  PURCHASE_OCR_COLUMN_MAPPER_SYSTEM_PROMPT,
  PURCHASE_OCR_COLUMN_MAPPER_USER_PROMPT_PREFIX,
  PURCHASE_OCR_QWEN_SYSTEM_PROMPT,
  PURCHASE_OCR_QWEN_USER_PROMPT,
} from '@corvane/shared/recognition'
import { type Picture, toOcrTable } from '@corvane/shared/slip-reader'
import sharp from 'sharp'
import { z } from 'zod'
import { askChatModel, type ModelAddress, readJsonAnswer } from '../assistant/models/chatEndpoint'
import type { SlipReader } from './slipReader'

/** Devices give up after forty seconds. */
const PATIENCE_MS = 35_000
/**
 * A table without one of these leads to the second question. 名称 isn't among them, so a missing
 * name alone asks nothing.
 */
const NEEDED_HEADERS = ['款号', '数量', '单价']
/** They show what stands in a column. */
const SAMPLE_LINES = 5

type Lines = readonly (readonly string[])[]

/**
 * A key that is left out counts as no column, as null does; a value of the wrong type fails the
 * whole mapping.
 */
const mappingSchema = z.object({
  styleColumn: z.string().nullable().default(null),
  quantityColumn: z.string().nullable().default(null),
  priceColumn: z.string().nullable().default(null),
  nameColumns: z.array(z.string()).default([]),
  nameJoinSeparator: z.string().default(''),
})
type Mapping = z.infer<typeof mappingSchema>

export function createVisionReader(address: ModelAddress): SlipReader {
  const ask = async (task: string, question: string | readonly object[], signal: AbortSignal) => {
    const messages = [
      { role: 'system', content: task },
      { role: 'user', content: question },
    ]
    // An answer without content becomes an empty text, in which readMarkdownTable finds no lines,
    // so the read of a photo ends without a table.
    return (await askChatModel(address, { messages }, signal)).content ?? ''
  }
  return {
    async read(picture) {
      const began = performance.now()
      // Both questions share this one signal, so the time runs for the whole read, the making of
      // the JPEG included, and not anew for the second question.
      const signal = AbortSignal.timeout(PATIENCE_MS)
      const photo = [
        { type: 'image_url', image_url: { url: await toDataUrl(picture) } },
        { type: 'text', text: PURCHASE_OCR_QWEN_USER_PROMPT },
      ]
      const lines = readMarkdownTable(await ask(PURCHASE_OCR_QWEN_SYSTEM_PROMPT, photo, signal))
      // A header without rows is no table either.
      if (lines.length < 2) return undefined
      // The time is taken at each call, so a table made after the second question includes the
      // wait for it.
      const tableOf = (rows: Lines) => toTable(rows, performance.now() - began)
      const table = tableOf(lines)
      const headers = getPurchaseOcrTableHeaders(table)
      const missing = NEEDED_HEADERS.filter((header) => !headers.includes(header))
      if (missing.length === 0) return table
      // The header and at most five rows go along, which is enough to tell a column of prices from
      // one of quantities without sending the whole slip again.
      const question = [
        PURCHASE_OCR_COLUMN_MAPPER_USER_PROMPT_PREFIX,
        ...lines.slice(0, 1 + SAMPLE_LINES).map((line) => `| ${line.join(' | ')} |`),
        `仍然缺少的标准列：${missing.join('、')}`,
      ].join('\n')
      const mapping = readMapping(
        await ask(PURCHASE_OCR_COLUMN_MAPPER_SYSTEM_PROMPT, question, signal),
      )
      return applyPurchaseOcrDeepseekSoleNameAsStyleFallback(
        tableOf(nameColumns(lines, mapping)),
        mapping,
      )
    },
    close: async () => undefined,
  }
}

/** The cells of the one table in an answer, its header first. */
function readMarkdownTable(answer: string): Lines {
  // Only lines that begin with a pipe count, so words around the table fall away, as do lines of
  // nothing but pipes, dashes, colons and blanks, such as the one below the header. The outer
  // pipes go before the split, or each row would gain an empty cell at both ends; empty cells
  // within a row stay and hold their place.
  return answer
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line.startsWith('|') && !/^[|\s:-]+$/.test(line))
    .map((line) =>
      line
        .replace(/^\||\|$/g, '')
        .split('|')
        .map((cell) => cell.trim()),
    )
}

/** Several columns of names become one, in the place of the first. */
function nameColumns([header = [], ...lines]: Lines, mapping: Mapping): Lines {
  // A later entry replaces an earlier one with the same key: a column named for both style and
  // price becomes 款号. A null key matches no header.
  const names: ReadonlyMap<string | null, string> = new Map([
    [mapping.priceColumn, '单价'],
    [mapping.quantityColumn, '数量'],
    [mapping.styleColumn, '款号'],
  ])
  // Columns that the header doesn't have give -1 and are dropped. The order is the model's, not
  // the table's: 品名 and 规格型号 at 1 and 2 give [1, 2], and 1 becomes 名称.
  const parts = mapping.nameColumns.map((name) => header.indexOf(name)).filter((at) => at >= 0)
  const [first] = parts
  // Header and rows pass through the same filter, so they stay aligned. It has to run after the
  // mapping, since both go by the original column numbers; without any name column it keeps
  // everything.
  const keep = (_: string, column: number) => column === first || !parts.includes(column)
  return [
    header
      .map((name, column) => (column === first ? '名称' : (names.get(name) ?? name)))
      .filter(keep),
    ...lines.map((line) => {
      // Empty parts are left out, so that no separator stands beside nothing.
      const name = parts.map((column) => line[column] ?? '').filter(Boolean)
      return line
        .map((text, column) => (column === first ? name.join(mapping.nameJoinSeparator) : text))
        .filter(keep)
    }),
  ]
}

/**
 * Each row is fitted to the header: missing cells become empty and surplus ones are dropped. The
 * model tells no positions and no doubts, hence boxes of zeros and a confidence of 1.
 */
function toTable([header = [], ...lines]: Lines, duration: number): OcrTableData {
  const nowhere = { left: 0, right: 0, top: 0, bottom: 0 }
  const table = toOcrTable(
    {
      columns: header.map((text) => ({ ...nowhere, header: text })),
      rows: lines.map((line) =>
        header.map((_, column) => ({ ...nowhere, text: line[column] ?? '', confidence: 1 })),
      ),
    },
    duration,
  )
  return { ...table, metadata: { ...table.metadata, source: 'vision-model' } }
}

/** What is no answer names no columns: the device then tells which are missing. */
function readMapping(answer: string): Mapping {
  const mapping = mappingSchema.safeParse(readJsonAnswer(answer))
  return mapping.success ? mapping.data : mappingSchema.parse({})
}

async function toDataUrl({ data, width, height }: Picture): Promise<string> {
  // The data must hold four bytes for each pixel, row after row.
  const photo = sharp(data, { raw: { width, height, channels: 4 } })
  const jpeg = await photo.jpeg({ quality: 85 }).toBuffer()
  return `data:image/jpeg;base64,${jpeg.toString('base64')}`
}
