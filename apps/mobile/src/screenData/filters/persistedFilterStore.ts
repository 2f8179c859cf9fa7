/**
 * The filters of lists, kept between launches for the user who has set them and for nobody else. Storage is read
 * while the session is: nothing is shown or written until both are known.
 */

import { z } from 'zod'
import { create } from 'zustand'
import { createLogger } from '../../log/logger'
import type { KeyValueStore } from '../../platform/keyValue'
import { registerUserScopedStore } from '../../services/session/userScopedStores'
import { safeToDate } from '../../ui/dates'

export interface FilterStoreState<Filters extends object> {
  /** By list; one without an entry has no filter. */
  readonly filters: Readonly<Record<string, Filters>>
  /** Null while nobody is signed in, undefined until that is known. */
  readonly ownerUserId: string | null | undefined
  readonly setFilter: <Field extends keyof Filters>(
    listKey: string,
    field: Field,
    value: Filters[Field],
  ) => void
  readonly removeFilter: (listKey: string, field: keyof Filters) => void
  readonly resetFilters: (listKey: string) => void
  readonly setAllFilters: (listKey: string, filters: Filters) => void
}

interface FilterStoreOptions {
  readonly storageName: string
  /** Filters of another version are given up. */
  readonly version: number
  /**
   * Compared with the names in the stored JSON at whatever depth they occur.
   */
  readonly dateKeys: readonly string[]
}

/**
 * The part of the state that outlives a launch; the operations are made anew with each store.
 */
type Kept<Filters extends object> = Pick<FilterStoreState<Filters>, 'filters' | 'ownerUserId'>
type Storage = Pick<KeyValueStore, 'get' | 'set' | 'remove'>

const log = createLogger('FilterStore')

export function createPersistedFilterStore<Filters extends object>(options: FilterStoreOptions) {
  const useStore = create<FilterStoreState<Filters>>()((set) => {
    // Replaces the entry of one list. When `next` gives undefined the entry is dropped, and the
    // entries of other lists keep their identity either way.
    const change = (listKey: string, next: (filters: Filters | undefined) => Filters | undefined) =>
      set(({ filters: { [listKey]: before, ...others } }) => {
        const after = next(before)
        return { filters: after ? { ...others, [listKey]: after } : others }
      })
    return {
      filters: {},
      ownerUserId: undefined,
      setFilter: (listKey, field, value) =>
        change(listKey, (filters) => withField(filters, field, value)),
      // A list without an entry stays without one. Removing the last field leaves an empty object,
      // not a missing entry.
      removeFilter: (listKey, field) =>
        change(listKey, (filters) => filters && withoutField(filters, field)),
      resetFilters: (listKey) => change(listKey, () => undefined),
      setAllFilters: (listKey, filters) => change(listKey, () => filters),
    }
  })

  /** Once, when the application starts. */
  const keepIn = (storage: Storage) => {
    // Undefined until storage has answered, as `userId` is until the session has. Either may come
    // first, so both callbacks end in `settle`.
    let earlier: Kept<Filters> | undefined
    let userId: string | null | undefined
    const settle = () => {
      // Binding the same user again changes nothing, so filters set since the first time are kept.
      if (!earlier || userId === undefined || useStore.getState().ownerUserId === userId) return
      // With a text owned by 'li', binding 'li' takes its filters over, while 'wang' or null
      // starts from none.
      const filters = earlier.ownerUserId === userId ? earlier.filters : {}
      // Only the first user can be the one of the last launch.
      earlier = { filters: {}, ownerUserId: undefined }
      useStore.setState({ filters, ownerUserId: userId })
    }
    // Null stands for nobody signed in, which leaves undefined free to mean that it isn't known
    // yet.
    registerUserScopedStore((bound) => {
      userId = bound ?? null
      settle()
    })
    // Subscribed before anything can settle, so the takeover is itself written: it replaces the
    // text of another user, or removes it when nobody is signed in.
    useStore.subscribe((state) => writeFilters(storage, options, state))
    // Needs no catch, since `readFilters` turns its failures into an empty result.
    void readFilters<Filters>(storage, options).then((found) => {
      earlier = found
      settle()
    })
  }

  return { useStore, keepIn }
}

async function readFilters<Filters extends object>(
  storage: Storage,
  { storageName, version, dateKeys }: FilterStoreOptions,
): Promise<Kept<Filters>> {
  // Another version, a missing owner or an entry that isn't an object makes the whole text count
  // as unreadable. The fields within an entry are not checked.
  const schema = z.object({
    version: z.literal(version),
    ownerUserId: z.string(),
    filters: z.record(
      z.string(),
      z.custom<Filters>((filters) => typeof filters === 'object' && filters !== null),
    ),
  })
  try {
    const text = await storage.get(storageName)
    // `JSON.parse` calls this for each key, and dates come back from JSON as strings.
    const revive = (key: string, value: unknown) =>
      dateKeys.includes(key) ? safeToDate(value) : value
    // Null means that nothing is stored, which gives the empty result without a warning.
    if (text !== null) return schema.parse(JSON.parse(text, revive))
  } catch (error) {
    log.warn('Stored filters can’t be read', { storageName, error })
  }
  // An undefined owner equals no user that `settle` accepts, so these filters are never taken over
  // as somebody's.
  return { filters: {}, ownerUserId: undefined }
}

function writeFilters(
  storage: Storage,
  { storageName, version }: FilterStoreOptions,
  { filters, ownerUserId }: Kept<object>,
): void {
  // Writing before the owner is known would overwrite the text that is still to be read.
  if (ownerUserId === undefined) return
  const isWritten =
    ownerUserId === null
      ? storage.remove(storageName)
      : storage.set(storageName, JSON.stringify({ version, ownerUserId, filters }))
  // Nobody waits for the write; if it fails, the filters stay in force in memory.
  isWritten.catch((error: unknown) =>
    log.warn('Filters could not be stored', { storageName, error }),
  )
}

/**
 * Callers see the exact types; the loose signature below spares the body a cast.
 */
function withField<Filters extends object, Field extends keyof Filters>(
  filters: Filters | undefined,
  field: Field,
  value: Filters[Field],
): Filters
function withField(filters: object | undefined, field: PropertyKey, value: unknown): object {
  // Spreading undefined gives an empty object, so the first filter of a list creates its entry.
  return { ...filters, [field]: value }
}

function withoutField<Filters extends object>(filters: Filters, field: keyof Filters): Filters
function withoutField(filters: object, field: PropertyKey): object {
  return Object.fromEntries(Object.entries(filters).filter(([name]) => name !== field))
}
