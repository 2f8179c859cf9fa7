/** The table that every recogniser, on the device or in the cloud, reads from a photographed slip. */

import { z } from 'zod'
import { createApiSuccessSchema, payloadParser } from '../../records/envelope'

const gridPosition = z.int().min(0)
const tableTypeSchema = z.enum(['with_line', 'without_line'])

export const ocrCellLineSchema = z.object({ text: z.string(), score: z.number() })

/** A cell belongs to the row and column in which it starts; the end is inclusive. */
export const ocrTableCellSchema = z.object({
  startRow: gridPosition,
  startCol: gridPosition,
  endRow: gridPosition,
  endCol: gridPosition,
  text: z.string(),
  confidence: z.number(),
  lines: z.array(ocrCellLineSchema).readonly().optional(),
})

export const ocrTableMetadataSchema = z.object({
  source: z.string(),
  confidence: z.number(),
  duration: z.number().optional(),
})

/** What the user has to compare with the paper: it can't be read surely, or says what can hardly be. */
const slipDoubtSchema = z.object({
  row: gridPosition,
  header: z.string(),
  text: z.string(),
  reason: z.enum(['unclear', 'unusual', 'miscounted']),
})

export const ocrTableDataSchema = z.object({
  rows: gridPosition,
  cols: gridPosition,
  cells: z.array(ocrTableCellSchema).readonly(),
  doubts: z.array(slipDoubtSchema).readonly().optional(),
  /** Whether the paper had ruled lines. */
  type: tableTypeSchema.optional(),
  metadata: ocrTableMetadataSchema,
})

export const ocrTableResponseSchema = createApiSuccessSchema(ocrTableDataSchema)

/** What a device sends to have a slip recognised. */
export const ocrRecognizeBodySchema = z.object({
  image: z.string().min(1, '请提供图片数据 (base64 或 URL)'),
})

export type OcrTableCell = Readonly<z.infer<typeof ocrTableCellSchema>>
export type SlipDoubt = Readonly<z.infer<typeof slipDoubtSchema>>
export type OcrTableMetadata = Readonly<z.infer<typeof ocrTableMetadataSchema>>
export type OcrTableData = Readonly<z.infer<typeof ocrTableDataSchema>>

type Corner = 'startRow' | 'startCol' | 'endRow' | 'endCol'
type SnakeCaseCorner = 'start_row' | 'start_col' | 'end_row' | 'end_col'

/** Recognisers write the corners of a cell either way, and may leave out what they don't know. */
export type RawOcrTableCell = {
  readonly [Position in Corner | SnakeCaseCorner]?: number | null | undefined
} & {
  readonly text?: string | null | undefined
  readonly confidence?: number | null | undefined
  readonly lines?: OcrTableCell['lines']
}

export interface RawOcrTableData {
  readonly rows: number
  readonly cols: number
  readonly cells: readonly RawOcrTableCell[]
  readonly type?: string | null | undefined
  readonly metadata: OcrTableMetadata
}

export const parseOcrTableResponse = payloadParser(ocrTableResponseSchema)

export function normalizeOcrTableData(raw: RawOcrTableData): OcrTableData {
  const { source, confidence, duration } = raw.metadata
  const type = tableTypeSchema.safeParse(raw.type?.replace(/^table_/, '')).data
  return {
    rows: raw.rows,
    cols: raw.cols,
    cells: raw.cells.map(normalizeOcrTableCell),
    ...(type && { type }),
    metadata: { source, confidence, ...(duration !== undefined && { duration }) },
  }
}

export function normalizeOcrTableCell(raw: RawOcrTableCell): OcrTableCell {
  const startRow = raw.startRow ?? raw.start_row ?? 0
  const startCol = raw.startCol ?? raw.start_col ?? 0
  return {
    startRow,
    startCol,
    endRow: raw.endRow ?? raw.end_row ?? startRow,
    endCol: raw.endCol ?? raw.end_col ?? startCol,
    text: raw.text ?? '',
    confidence: raw.confidence ?? 0,
    ...(raw.lines && { lines: raw.lines }),
  }
}

export function isCamelCaseCell(raw: object): boolean {
  return Object.hasOwn(raw, 'startRow') || Object.hasOwn(raw, 'startCol')
}

export function isSnakeCaseCell(raw: object): boolean {
  return Object.hasOwn(raw, 'start_row') || Object.hasOwn(raw, 'start_col')
}
