/*
 * Watches the stored templates of one business and document type and gives the widest that can be
 * read. It is undefined until the query has answered, and also when no row holds a usable
 * template.
 */
import { parseStoredJson } from '@corvane/shared/records'
import { Q } from '@nozbe/watermelondb'
import { useDatabase } from '../database/DatabaseProvider'
import { recordsOf } from '../database/models'
import { useReactiveQuery } from '../documents/data/useReactiveQuery'
import { useAppSession } from '../services/session/useAppSession'
import {
  PAPER_LINE_WIDTH,
  type PrintTemplateType,
  type TemplateContent,
  templateContentSchema,
} from './paper/templates'

/** The business's own template for such documents: for pictures the widest, which shows most. */
export function useShareTemplate(type: PrintTemplateType): TemplateContent | undefined {
  const database = useDatabase()
  const { tenantId } = useAppSession()
  // The rows come unsorted, as the width alone decides; neither the usual one nor the latest is
  // preferred among templates of the same width.
  return useReactiveQuery(
    () =>
      recordsOf(database, 'print_templates').query(
        Q.where('tenant_id', tenantId),
        Q.where('template_type', type),
        Q.where('is_deleted', false),
      ),
    (templates) => widestOf(templates.map(({ content }) => content)),
    undefined,
    [database, tenantId, type],
  )
}

/** One that doesn't read well counts as none. */
function widestOf(contents: readonly string[]): TemplateContent | undefined {
  // An unreadable content becomes an empty list, which flatMap drops. The result is a new array,
  // so sorting it in place touches nothing of the caller's. With nothing left, the first element
  // is undefined.
  const [widest] = contents
    .flatMap((content) => templateContentSchema.safeParse(parseStoredJson(content)).data ?? [])
    .sort((a, b) => PAPER_LINE_WIDTH[b.paperSize] - PAPER_LINE_WIDTH[a.paperSize])
  return widest
}
