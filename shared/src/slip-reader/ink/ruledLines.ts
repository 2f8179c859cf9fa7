/** Ruled lines on a strip of the paper, and the writing that lies on them. */

import { median } from '../page/median'
import type { Box } from '../page/sheet'

/** Of a line's height: no stroke is as long as a ruled line. */
const LONGEST_STROKE = 2.5
/** Of a letter's height: how high a stroke on a rule has to be, and how thick it may be. */
const STROKE_ON_RULE = { shortest: 0.6, thickest: 0.4 } as const
/** Of the height of a line of the table: letters leave some of it free. */
const WHOLE_HEIGHT = 0.85
/** In pixels: pens and paper leave gaps in a rule. Those between the letters of a line are as narrow. */
const WIDEST_GAP = { across: 0, down: 3 } as const
/** The paper is laid flat by its text, which stands less straight in columns than in lines. */
const STEEPEST = { across: 0.04, down: 0.12 } as const

export interface Strip extends Box {
  readonly width: number
  readonly height: number
  readonly isInk: Uint8Array
}

/**
 * Ruled lines run on where no stroke would. Both ways are looked for before any is erased: they cross. Gives where those
 * stand that part columns, and how high the others lie.
 */
export function eraseRules({ left, top, width, height, isInk }: Strip, letterHeight: number) {
  const rows = {
    lines: height,
    length: width,
    start: width,
    step: 1,
    steepest: STEEPEST.across,
    widestGap: WIDEST_GAP.across,
  }
  const columns = {
    lines: width,
    length: height,
    start: 1,
    step: width,
    steepest: STEEPEST.down,
    widestGap: WIDEST_GAP.down,
  }
  const across = findRules({ isInk, ...rows }, letterHeight * LONGEST_STROKE)
  // Below the last line of the table no rule goes on.
  const foot = Math.floor(across.reduce((lowest, pixel) => Math.max(lowest, pixel), 0) / width)
  const whole = foot > height / 2 ? foot : height
  const down = findRules({ isInk, ...columns }, whole * WHOLE_HEIGHT, letterHeight)
  for (const pixel of [...across, ...down]) isInk[pixel] = 0
  return {
    rules: [...new Set(down.map((pixel) => left + (pixel % width)))],
    lying: [...new Set(across.map((pixel) => top + Math.floor(pixel / width)))],
  }
}

/** The pixels of a strip by lines that run along it or across it. */
interface Direction {
  readonly isInk: Uint8Array
  readonly lines: number
  readonly length: number
  /** From one line to the next, and from one pixel of it to the next. */
  readonly start: number
  readonly step: number
  readonly steepest: number
  readonly widestGap: number
}

/** `letterHeight` where strokes may lie on a rule and stay. */
function findRules(
  direction: Direction,
  shortest: number,
  letterHeight = Number.POSITIVE_INFINITY,
): readonly number[] {
  const { isInk, lines, length, start, step, steepest, widestGap } = direction
  const found: number[] = []
  const isAt = (line: number, place: number) =>
    line >= 0 && line < lines && isInk[line * start + place * step] === 1
  for (let first = 0; first < lines; first++) {
    let run: number[] = []
    for (let place = 0; place <= length; place++) {
      const line = run.at(-1) ?? first
      const most = 1 + run.length * steepest
      let next: number | undefined
      for (let gap = 0; next === undefined && gap <= (run.length > 0 ? widestGap : 0); gap++) {
        next = [line, line - 1, line + 1].find(
          (own) => place + gap < length && Math.abs(own - first) <= most && isAt(own, place + gap),
        )
      }
      if (next !== undefined) {
        run.push(next)
        continue
      }
      if (run.length >= shortest) {
        const begin = place - run.length
        const spans = run.map((own, at) => {
          let [from, to] = [own, own]
          while (isAt(from - 1, begin + at)) from--
          while (isAt(to + 1, begin + at)) to++
          return { from, to }
        })
        const usual = median(spans.map(({ from, to }) => to - from))
        const strokes = findStrokes(
          spans.map(
            ({ from, to }) =>
              to - from > usual + 1 && to - from < letterHeight * STROKE_ON_RULE.thickest,
          ),
          letterHeight * STROKE_ON_RULE.shortest,
        )
        let middle = run[0] ?? 0
        for (const [at, { from, to }] of spans.entries()) {
          // Where writing crosses the rule, only the rule goes.
          const isCrossed = to - from > usual + 1
          if (strokes.has(at)) continue
          if (!isCrossed) middle = (from + to) / 2
          const low = isCrossed ? Math.max(from, Math.floor(middle - usual / 2)) : from
          const high = isCrossed ? Math.min(to, Math.ceil(middle + usual / 2)) : to
          for (let own = low; own <= high; own++) found.push(own * start + (begin + at) * step)
        }
      }
      run = []
    }
  }
  return found
}

/** The places along a rule where it is thick for so long that a stroke lies on it. */
function findStrokes(isThick: readonly boolean[], shortest: number): ReadonlySet<number> {
  const strokes = new Set<number>()
  let run: number[] = []
  for (const [at, isOn] of [...isThick, false].entries()) {
    if (isOn) {
      run.push(at)
      continue
    }
    if (run.length >= shortest) for (const own of run) strokes.add(own)
    run = []
  }
  return strokes
}
