/** Devices nest a handful. Whatever reads or writes a value level by level fails at thousands. */
const MOST_LEVELS = 32
const MOST_FIELDS = 1_000
/** Of all lists together: the largest push has some 80,000 rows, and each counts as a record, too. */
const MOST_ITEMS = 250_000

const [QUOTE, COMMA, BACKSLASH] = [34, 44, 92]
const [LIST, LIST_END, RECORD, RECORD_END] = [91, 93, 123, 125]

/**
 * False for what no device sends: thousands of levels, of fields in one record, or millions of items. To read such a text
 * would take seconds in which nobody else is served, while a look at its commas and brackets takes a moment.
 */
export function isOfUsualShape(json: string): boolean {
  /** Of each record that is open, the commas so far; of lists, which are counted together, nothing. */
  const open: (number | undefined)[] = []
  let items = 0
  for (let place = 0; place < json.length; place += 1) {
    const character = json.charCodeAt(place)
    if (character === QUOTE) {
      place = findEndOfText(json, place)
    } else if (character === COMMA) {
      const fields = open.at(-1)
      if (fields === undefined) items += 1
      else open[open.length - 1] = fields + 1
      if (fields === MOST_FIELDS) return false
    } else if (character === LIST || character === RECORD) {
      items += 1
      open.push(character === RECORD ? 0 : undefined)
      if (open.length > MOST_LEVELS) return false
    } else if (character === LIST_END || character === RECORD_END) {
      open.pop()
    }
    if (items > MOST_ITEMS) return false
  }
  return true
}

/** The place of the quote that ends the text which begins at `start`. */
function findEndOfText(json: string, start: number): number {
  let end = json.indexOf('"', start + 1)
  while (end > 0 && isEscaped(json, end)) end = json.indexOf('"', end + 1)
  return end < 0 ? json.length : end
}

function isEscaped(json: string, place: number): boolean {
  let first = place
  while (json.charCodeAt(first - 1) === BACKSLASH) first -= 1
  return (place - first) % 2 === 1
}
