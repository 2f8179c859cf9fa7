import type { PrintCommand } from '../paper/commands'

/** Of separators that follow each other, the first one is kept: two would look like a mistake. */
export function collapseAdjacentLines(commands: readonly PrintCommand[]): readonly PrintCommand[] {
  return commands.filter(
    ({ type }, index) => type !== 'line' || commands[index - 1]?.type !== 'line',
  )
}
