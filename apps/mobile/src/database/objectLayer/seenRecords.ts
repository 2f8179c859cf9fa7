/**
 * The object layer keeps every record that it has seen and wants those by their id alone: a second copy
 * would have its own values.
 */
export class SeenRecords {
  readonly #idsByTable = new Map<string, Set<string>>()

  has(table: string, id: string): boolean {
    return this.#ids(table).has(id)
  }

  add(table: string, id: string): void {
    this.#ids(table).add(id)
  }

  remove(table: string, id: string): void {
    this.#ids(table).delete(id)
  }

  clear(): void {
    this.#idsByTable.clear()
  }

  #ids(table: string): Set<string> {
    const known = this.#idsByTable.get(table)
    if (known !== undefined) return known
    const ids = new Set<string>()
    this.#idsByTable.set(table, ids)
    return ids
  }
}
