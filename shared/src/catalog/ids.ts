/** The one source of ids for records, events and business objects. */

type IdGenerator = () => string

/** Browsers (on secure pages) and Node have it. */
declare const crypto: { randomUUID(): string }

let nextId: IdGenerator = () => crypto.randomUUID()

export function generateId(): string {
  return nextId()
}

/** Phones have no `crypto.randomUUID`: the application hands in the native generator when it starts. */
export function setIdGenerator(generator: IdGenerator): void {
  nextId = generator
}
