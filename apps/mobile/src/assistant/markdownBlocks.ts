/** Cuts the assistant's prose into texts and tables: a grid would not fit a phone. */

export type MarkdownContentBlock =
  | { readonly type: 'text'; readonly text: string }
  | {
      readonly type: 'table'
      readonly columns: readonly string[]
      readonly rows: readonly (readonly string[])[]
    }

/**
 * Lines gather as prose until a table begins. Each pass of the outer loop moves on by at least one
 * line, so it ends on any input.
 */
export function parseMarkdownContentBlocks(text: string): readonly MarkdownContentBlock[] {
  const lines = text.split('\n')
  const blocks: MarkdownContentBlock[] = []
  let prose: string[] = []
  // Called before a table is added and once at the end, which keeps the blocks in the order of the
  // text. Prose of nothing but blanks gives no block.
  const flush = () => {
    const written = prose.join('\n').trim()
    if (written) blocks.push({ type: 'text', text: written })
    prose = []
  }
  let place = 0
  while (place < lines.length) {
    const line = lines[place] ?? ''
    // A bar alone is still prose; the next line must be a separator. After the last line an empty
    // one is assumed, which isn't a separator.
    if (!isTableLine(line) || !isSeparator(lines[place + 1] ?? '')) {
      prose.push(line)
      place += 1
      continue
    }
    const rows: (readonly string[])[] = []
    place += 2
    while (place < lines.length) {
      const row = lines[place] ?? ''
      // The line that ends the table isn't consumed: the outer loop reads it again as prose or as
      // the head of another table.
      if (!isTableLine(row) || isSeparator(row)) break
      const cells = splitCells(row)
      // A row with one cell is skipped without ending the table.
      if (cells.length > 1) rows.push(cells)
      place += 1
    }
    flush()
    const columns = splitCells(line)
    if (columns.length > 1 && rows.length > 0) blocks.push({ type: 'table', columns, rows })
  }
  flush()
  return blocks
}

type Table = Extract<MarkdownContentBlock, { readonly type: 'table' }>

export function markdownTableColumns({ columns }: Table) {
  return columns.map(normalizeMarkdownCellText).map((label) => ({ key: label, label }))
}

export function markdownTableRowsToRecords({ columns, rows }: Table) {
  // Cleaned just as markdownTableColumns cleans them, so the keys of the records match those of
  // the columns. The headings lead: surplus cells are dropped and missing ones become empty.
  const keys = columns.map(normalizeMarkdownCellText)
  return rows.map((cells) =>
    Object.fromEntries(keys.map((key, place) => [key, normalizeMarkdownCellText(cells[place])])),
  )
}

function normalizeMarkdownCellText(text = ''): string {
  return text
    .replace(/\*\*(.*?)\*\*/g, '$1')
    .replace(/__(.*?)__/g, '$1')
    .replace(/`([^`]+)`/g, '$1')
    .trim()
}

function isTableLine(line: string): boolean {
  return line.includes('|')
}

function isSeparator(line: string): boolean {
  const cells = splitCells(line)
  // Three hyphens at least in each cell, with colons allowed at the ends: ':---' passes, '--'
  // doesn't.
  return cells.length > 1 && cells.every((cell) => /^:?-{3,}:?$/.test(cell))
}

function splitCells(line: string): readonly string[] {
  // One bar is taken off each end, so '| B2 |  |' gives 'B2' and an empty cell rather than empty
  // cells around them.
  const row = line.trim().replace(/^\|/, '').replace(/\|$/, '')
  return row.split('|').map((cell) => cell.trim())
}
