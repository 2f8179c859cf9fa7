/** Devices nest a handful. Whatever reads or writes a value level by level fails at thousands. */
const MOST_LEVELS = 32
/** The engine remembers each order in which fields have come: 20 MB in which they are ever new would take ten seconds. */
const [MOST_NAMES, MOST_ORDERS] = [1_000, 2_000]
/** Of all lists together: the largest push has some 80,000 rows, and each counts as a record, too. */
const MOST_ITEMS = 250_000
/** Those of devices have twice as many characters and more, once there are many. Each that is wrong takes its time. */
const SHORTEST_ITEM = 20
const FEW_ITEMS = 10_000

const [QUOTE, COMMA, BACKSLASH] = [34, 44, 92]
const [LIST, LIST_END, RECORD, RECORD_END] = [91, 93, 123, 125]

/**
 * False for what no device sends: thousands of levels or of kinds of records, or millions of items. To read such a text
 * would take seconds in which nobody else is served, while a look at its commas and brackets takes a moment.
 */
export function isOfUsualShape(json: string): boolean {
  /** Of each record that is open, a number for its fields and their order so far; of lists, nothing. */
  const open: (number | undefined)[] = []
  const names = new Map<string, number>()
  const orders = new Set<number | undefined>()
  let items = 0
  let isName = false
  for (let place = 0; place < json.length; place += 1) {
    const character = json.charCodeAt(place)
    if (character === QUOTE) {
      const start = place
      place = findEndOfText(json, start)
      if (!isName) continue
      isName = false
      const name = json.slice(start, place)
      const number = names.get(name) ?? names.size
      names.set(name, number)
      open.push(Math.imul((open.pop() ?? 0) ^ number, 0x9e3779b1) + 1)
      if (names.size > MOST_NAMES) return false
    } else if (character === COMMA) {
      isName = open.at(-1) !== undefined
      if (!isName) items += 1
    } else if (character === LIST || character === RECORD) {
      items += 1
      isName = character === RECORD
      open.push(isName ? 0 : undefined)
      if (open.length > MOST_LEVELS) return false
    } else if (character === LIST_END || character === RECORD_END) {
      orders.add(open.pop())
      if (orders.size > MOST_ORDERS) return false
    }
  }
  return items <= Math.min(MOST_ITEMS, FEW_ITEMS + json.length / SHORTEST_ITEM)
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
