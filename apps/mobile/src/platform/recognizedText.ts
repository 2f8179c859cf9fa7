/** What the phone's own recogniser says of a picture, as the reader of slips and hang tags takes it. */

import type { Corners, TextBlock } from '@corvane/shared/slip-reader'
import { z } from 'zod'

const point = z.object({ x: z.number(), y: z.number() })
const word = z.object({
  text: z.string(),
  frame: z
    .object({ left: z.number(), top: z.number(), width: z.number(), height: z.number() })
    .optional(),
  cornerPoints: z.tuple([point, point, point, point]).nullish(),
})
const answerSchema = z.object({
  blocks: z.array(z.object({ lines: z.array(word.extend({ elements: z.array(word) })) })),
})

type Word = z.infer<typeof word>
type PlacedWord = Omit<TextBlock, 'confidence'>

/** Of a line's height: words that stand further apart are in different cells of a table. */
const WIDEST_SPACE = 1

export function readRecognizedText(answer: unknown): readonly TextBlock[] {
  return answerSchema
    .parse(answer)
    .blocks.flatMap(({ lines }) => lines)
    .flatMap((line) => {
      const words = line.elements.flatMap(place)
      return words.length > 0 ? joinNeighbours(words) : place(line)
    })
    .map((block) => ({ ...block, confidence: 1 }))
}

function place({ text, frame, cornerPoints }: Word): readonly PlacedWord[] {
  if (cornerPoints) return [{ text, bbox: cornerPoints }]
  if (!frame) return []
  const { left, top, width, height } = frame
  const [right, bottom] = [left + width, top + height]
  return [{ text, bbox: cornersOf({ left, top, right, bottom }) }]
}

function cornersOf(box: { left: number; top: number; right: number; bottom: number }): Corners {
  return [
    { x: box.left, y: box.top },
    { x: box.right, y: box.top },
    { x: box.right, y: box.bottom },
    { x: box.left, y: box.bottom },
  ]
}

function joinNeighbours(words: readonly PlacedWord[]): readonly PlacedWord[] {
  const cells: PlacedWord[] = []
  for (const next of words) {
    const last = cells.at(-1)
    if (!last) {
      cells.push(next)
      continue
    }
    const [topLeft, topRight, bottomRight, bottomLeft] = last.bbox
    const height = Math.hypot(bottomLeft.x - topLeft.x, bottomLeft.y - topLeft.y)
    const [start, end, endBelow] = next.bbox
    const space = Math.hypot(start.x - topRight.x, start.y - topRight.y)
    if (space > height * WIDEST_SPACE) {
      cells.push(next)
      continue
    }
    // Chinese is written without blanks.
    const isChinese = /\p{Script=Han}$/u.test(last.text) && /^\p{Script=Han}/u.test(next.text)
    const text = last.text + (isChinese || space < height / 5 ? '' : ' ') + next.text
    cells[cells.length - 1] = { text, bbox: [topLeft, end, endBelow ?? bottomRight, bottomLeft] }
  }
  return cells
}
