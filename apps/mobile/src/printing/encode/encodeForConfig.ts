import type { PrintCommand } from '../paper/commands'
import type { PaperSize } from '../paper/templates'
import type { SavedPrinter } from '../savedPrinter'
import { encodeEscP2Commands } from './escp2'
import { encodeCommands } from './escpos'

/** In the language of the saved printer. A dot-matrix printer has paper of its own. */
export function encodeForConfig(
  commands: readonly PrintCommand[],
  { deviceKind, textEncoding }: Pick<SavedPrinter, 'deviceKind' | 'textEncoding'>,
  paperSize: PaperSize,
): Uint8Array {
  return deviceKind === 'escp2'
    ? encodeEscP2Commands(commands, textEncoding)
    : encodeCommands(commands, { paperSize, textEncoding })
}
