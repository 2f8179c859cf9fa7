/** Turns what a caller logs into text: at once, since it may change later, and whatever it holds. */

const SECRET = /token|password|passwd|authorization|secret|cookie/i
const HIDDEN = '***'
const MAX_DEPTH = 5
const MAX_ENTRIES = 50
const MAX_LENGTH = 4000
/** In a browser, a photo's address holds the photo; errors name it. */
const PICTURE = /(data:[\w/+.-]*;base64,)[\w+/=]+/g

export function describeContext(context: unknown): string {
  if (context === undefined) return ''
  const text = (typeof context === 'string' ? context : toJson(context)).replace(PICTURE, '$1…')
  return text.length > MAX_LENGTH ? `${text.slice(0, MAX_LENGTH)}…` : text
}

function toJson(context: unknown): string {
  try {
    return JSON.stringify(plain(context, []))
  } catch (error) {
    return unreadable(error)
  }
}

function plain(value: unknown, parents: readonly object[]): unknown {
  if (typeof value === 'bigint') return `${value}n`
  if (typeof value !== 'object' || value === null) return primitive(value)
  if (parents.includes(value)) return '[circular]'
  if (parents.length >= MAX_DEPTH) return '[…]'
  const path = [...parents, value]
  if (value instanceof Error) return errorFields(value, path)
  if (value instanceof Date) return String(value)
  if (Array.isArray(value)) return value.slice(0, MAX_ENTRIES).map((entry) => plain(entry, path))
  return Object.fromEntries(
    Object.keys(value)
      .slice(0, MAX_ENTRIES)
      .map((key) => [key, SECRET.test(key) ? HIDDEN : plain(read(value, key), path)]),
  )
}

function primitive(value: unknown): unknown {
  return typeof value === 'function' || typeof value === 'symbol' ? `[${typeof value}]` : value
}

/** Nothing else of an error: a failed request carries its headers, and with them the token. */
function errorFields(error: Error, path: readonly object[]) {
  return {
    name: error.name,
    message: error.message,
    code: plain(read(error, 'code'), path),
    status: plain(read(error, 'status'), path),
    cause: error.cause instanceof Error ? plain(error.cause, path) : undefined,
    stack: error.stack,
  }
}

function read(owner: object, key: string): unknown {
  try {
    return Reflect.get(owner, key)
  } catch (error) {
    return unreadable(error)
  }
}

function unreadable(error: unknown): string {
  return `[unreadable: ${String(error)}]`
}
