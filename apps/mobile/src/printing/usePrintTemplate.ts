/*
 * Picks one template out of the stored rows of a business and document type. The query puts them
 * in order, unreadable ones drop out, and the choice by paper is made from what is left at each
 * render. No usable template gives undefined.
 */
import { parseStoredJson } from '@corvane/shared/records'
import { Q } from '@nozbe/watermelondb'
import { useDatabase } from '../database/DatabaseProvider'
import { recordsOf } from '../database/models'
import { useReactiveQuery } from '../screenData/useReactiveQuery'
import { useAppSession } from '../services/session/useAppSession'
import {
  PAPER_LINE_WIDTH,
  type PaperSize,
  type PrintTemplateType,
  type TemplateContent,
  templateContentSchema,
} from './paper/templates'

/**
 * The business's own template for such documents: the one made for the paper, or else its usual one. Pictures take
 * the widest, which shows most.
 */
export function usePrintTemplate(
  type: PrintTemplateType,
  paper: PaperSize | 'widest',
): TemplateContent | undefined {
  const database = useDatabase()
  const { tenantId } = useAppSession()
  // The order matters below: the usual ones come first, and among equals the latest. The paper
  // isn't a dependency, since it is applied after the query and a change of it needs no new one.
  const templates = useReactiveQuery(
    () =>
      recordsOf(database, 'print_templates').query(
        Q.where('tenant_id', tenantId),
        Q.where('template_type', type),
        Q.where('is_deleted', false),
        Q.sortBy('is_default', Q.desc),
        Q.sortBy('last_modified', Q.desc),
      ),
    (rows) => rows.flatMap(({ content }) => readTemplate(content)),
    [],
    [database, tenantId, type],
  )
  // The first match is the best for that paper because of the sorting. Without one, the first of
  // all is the usual one, or the latest if none is marked as usual.
  return paper === 'widest'
    ? widestOf(templates)
    : (templates.find(({ paperSize }) => paperSize === paper) ?? templates[0])
}

/** One that doesn't read well counts as none. */
function readTemplate(content: string): TemplateContent | readonly [] {
  // The empty list vanishes in the flatMap of the caller, so an unreadable usual template makes
  // way for the next in order.
  return templateContentSchema.safeParse(parseStoredJson(content)).data ?? []
}

function widestOf(templates: readonly TemplateContent[]): TemplateContent | undefined {
  const widthOf = ({ paperSize }: TemplateContent) => PAPER_LINE_WIDTH[paperSize]
  // Sorts a copy, because sort would reorder the list that the query hook handed out. Equal widths
  // keep their order, so the usual one still wins among them.
  return [...templates].sort((a, b) => widthOf(b) - widthOf(a))[0]
}
