/**
 * A picker screen leaves its choice here, under the name of the route that opened it. That screen takes it
 * when it has the focus again.
 */

export interface PickedCustomer {
  readonly id: string
  readonly name: string
  readonly phone?: string | undefined
}

export interface PickedSupplier {
  readonly id: string
  readonly name: string
}

/** What can be picked; undefined: the choice was cleared. Features with pickers of their own add theirs to this interface. */
export interface SelectorPicks {
  readonly customer: PickedCustomer | undefined
  readonly supplier: PickedSupplier | undefined
}

/** One pick: a record with exactly one of the fields. */
export type SelectorResult = {
  [Field in keyof SelectorPicks]: Pick<SelectorPicks, Field>
}[keyof SelectorPicks]

const queues = new Map<string, SelectorResult[]>()

export function pushSelectorResult(key: string, result: SelectorResult): void {
  queues.set(key, [...(queues.get(key) ?? []), result])
}

/** All that was picked for the route, oldest first. It is given out once. */
export function consumeSelectorResults(key: string): readonly SelectorResult[] {
  const results = queues.get(key) ?? []
  queues.delete(key)
  return results
}

/** At the end of a session: a choice must not reach the next tenant's screens. */
export function clearSelectorResults(): void {
  queues.clear()
}
