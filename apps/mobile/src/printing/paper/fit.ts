import type { PrintCommand, TextCommand } from './commands'
import { wrapDeletedPartnerText } from './texts'

/** Printers break a long line wherever it ends: here it is broken where it can be read on. */
export function fitToPaper(
  commands: readonly PrintCommand[],
  columns: number,
): readonly PrintCommand[] {
  return commands.map((command) => (command.type === 'text' ? fitText(command, columns) : command))
}

function fitText(command: TextCommand, columns: number): TextCommand {
  const { content, width = 1 } = command
  const lines = content.split('\n').flatMap((line) => {
    const wrapped = wrapDeletedPartnerText(line, Math.floor(columns / width))
    return wrapped.length > 0 ? wrapped : line
  })
  return { ...command, content: lines.join('\n') }
}
