/** What was read on a photo, and how to ask for more. */

import type { Corners } from './picture'
import type { Box } from './sheet'

export interface TextBlock {
  readonly text: string
  readonly bbox: Corners
  /** From 0 to 1. */
  readonly confidence: number
}

export interface LineReading {
  readonly text: string
  readonly confidence: number
  /** Of any text that may stand there instead, as a logarithm. */
  readonly likelihoodOf: (text: string) => number
}

export interface ReadingWay {
  /** The letters that alone may stand there. */
  readonly expected?: RegExp | undefined
  /** Wider letters are dropped less easily, and taken for others more easily. */
  readonly stretch?: number | undefined
}

/** Reads what stands in a box on the paper. */
export type ReadBox = (box: Box, way?: ReadingWay) => Promise<LineReading>
