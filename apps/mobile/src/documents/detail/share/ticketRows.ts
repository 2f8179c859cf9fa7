/** Which steps of a receipt a picture of it shows. */

import { collapseAdjacentLines } from '../../../printing/encode/collapse'
import type { PrintCommand } from '../../../printing/paper/commands'

export function prepareTicketCommands(commands: readonly PrintCommand[]): readonly PrintCommand[] {
  return dropCaptions(dropLinesAroundBordered(collapseAdjacentLines(commands)))
}

/** A table with a border needs no separator. */
function dropLinesAroundBordered(commands: readonly PrintCommand[]): readonly PrintCommand[] {
  const kept: PrintCommand[] = []
  commands.forEach((command, index) => {
    const next = commands[index + 1]
    const afterFeed = next?.type === 'feed' ? commands[index + 2] : undefined
    const isBesideTable = [kept.at(-1), next, afterFeed].some(isBorderedRow)
    if (command.type !== 'line' || !isBesideTable) kept.push(command)
  })
  return kept
}

/** Two codes side by side have their labels above them. */
function dropCaptions(commands: readonly PrintCommand[]): readonly PrintCommand[] {
  return commands.filter((command, index) => {
    const next = commands.slice(index + 1).find(({ type }) => type !== 'feed')
    return command.type !== 'text' || next?.type !== 'qrcode-row'
  })
}

function isBorderedRow(command: PrintCommand | undefined): boolean {
  return command?.type === 'table-row' && command.variant === 'bordered'
}
