import type { PrintContext } from './formatters/layout'
import type { PrintCommand } from './paper/commands'
import type { PrintTemplateType, TemplateContent } from './paper/templates'
import type { PrintRead } from './prepare/printRead'

/** A document that can go on paper or into a picture. */
export interface PrintableDocument {
  readonly type: PrintTemplateType
  readonly shopId: string
  /** Who wrote it. */
  readonly operatorName: string | undefined
  /** Nothing where this device doesn't have the document. */
  readonly prepareCommands: (
    read: PrintRead,
    context: PrintContext,
    template: TemplateContent | undefined,
  ) => Promise<readonly PrintCommand[] | undefined>
}
