/**
 * Colours and sizes that a user names on a cart line. One that the tenant has is taken, whoever names it; another
 * is made up, and stored with the line's document.
 */

import {
  assertSystemSeedAttributeMutable,
  cleanAttributeName,
  findNamedAttribute,
  nameAmongOthers,
  specAxisNoun,
} from '@corvane/shared/catalog'
import type { SpecAxisLabels } from '@corvane/shared/records'
import { ownValue } from '@corvane/shared/sync'
import { assertOfflineWriteAllowed } from '../../../services/offline/offlinePolicy'
import {
  assertCanWriteSyncTable,
  hasSyncWritePermission,
} from '../../../services/rights/writeOptions'
import {
  type AttributeItem,
  type AttributeType,
  type TypedAttribute,
  useAttributeStore,
} from '../stores/attributeStore'
import { createTemporaryColorData, createTemporarySizeData } from './temporary'

export interface AttributeRequest {
  readonly type: AttributeType
  readonly name: string
}

export interface AttributeCreator {
  /**
   * Without a scope, the lookup uses "default".
   */
  readonly scope?: string | undefined
  readonly permissions: readonly string[]
  readonly labels: SpecAxisLabels
}

export interface PreparedAttributes {
  /** One for each request; the same name gives the same one. */
  readonly values: readonly AttributeItem[]
  /** Until then nothing has changed. */
  readonly commit: () => void
}

/**
 * Carries whether the item still has to be put in the store, which its id alone needn't be asked
 * for.
 */
interface ResolvedAttribute extends TypedAttribute {
  readonly isMadeUp: boolean
}

const OPERATION = 'masterdata.create'

export function canCreateAttribute(
  { permissions }: Pick<AttributeCreator, 'permissions'>,
  type: AttributeType,
): boolean {
  // Asks about the same row that resolveAttribute checks, so the two can't disagree on table or
  // operation.
  return hasSyncWritePermission(permissions, createRowOf(type))
}

/** Fails with the reason, in words for the user. */
export async function createAttribute(
  creator: AttributeCreator,
  request: AttributeRequest,
): Promise<AttributeItem> {
  // Throws for a reserved name or a missing permission; in an async function the caller sees that
  // as a rejection.
  const { item, isMadeUp } = resolveAttribute(creator, request)
  // An existing attribute is returned without the offline check, as nothing is written. A new one
  // reaches the store only after that check has passed.
  if (isMadeUp) {
    await assertOfflineWriteAllowed(OPERATION)
    useAttributeStore.getState().addTemporaryAttribute(request.type, item, creator.scope)
  }
  return item
}

/** All or nothing, and nothing before `commit`. */
export async function prepareAttributes(
  creator: AttributeCreator,
  requests: readonly AttributeRequest[],
): Promise<PreparedAttributes> {
  const resolved = new Map<string, ResolvedAttribute>()
  const values = requests.map((request) => {
    // The type is part of the key, so a colour and a size of the same name stay two. Two requests
    // for the colour 酒红 share one key, and so one item with one id.
    const key = `${request.type}:${cleanAttributeName(request.name)}`
    const attribute = resolved.get(key) ?? resolveAttribute(creator, request)
    resolved.set(key, attribute)
    return attribute.item
  })
  // Taken from the map, not from the requests, so a repeated name is added once. Had any request
  // been refused, the loop above would have thrown before this point.
  const madeUp = [...resolved.values()].filter(({ isMadeUp }) => isMadeUp)
  if (madeUp.length > 0) await assertOfflineWriteAllowed(OPERATION)
  return {
    values,
    commit: () => {
      // Emptying the list makes a second commit find nothing to add.
      const added = madeUp.splice(0)
      if (added.length === 0) return
      useAttributeStore.getState().addTemporaryAttributes(added, creator.scope)
    },
  }
}

function resolveAttribute(
  { scope, permissions, labels }: AttributeCreator,
  request: AttributeRequest,
): ResolvedAttribute {
  const { type, name } = request
  // The order matters: an existing value is returned before the name and the permission are
  // checked, so a user who may not create can still name it.
  const existing = findAttribute(request, scope)
  if (existing) return { type, item: existing, isMadeUp: false }
  assertSystemSeedAttributeMutable(type, name, 'create')
  // Names the refused action for the user, such as 新建颜色「酒红」.
  const label = `新建${specAxisNoun(labels, type)}「${name}」`
  assertCanWriteSyncTable(permissions, { ...createRowOf(type), label })
  const create = type === 'color' ? createTemporaryColorData : createTemporarySizeData
  // The item is only built here; putting it in the store is left to the callers.
  return { type, item: create(name), isMadeUp: true }
}

function findAttribute(
  { type, name }: AttributeRequest,
  scope = 'default',
): AttributeItem | undefined {
  const lists = useAttributeStore.getState()
  // A list of the scope's own replaces the global one, even when it is empty; the two aren't
  // merged.
  const attributes: readonly AttributeItem[] =
    type === 'color'
      ? (ownValue(lists.scopedColorsByScope, scope) ?? lists.globalColors)
      : (ownValue(lists.scopedSizesByScope, scope) ?? lists.globalSizes)
  return findNamedAttribute(attributes, nameAmongOthers(type, cleanAttributeName(name)))
}

function createRowOf(type: AttributeType) {
  return { table: type === 'color' ? 'colors' : 'sizes', operation: 'create', record: {} } as const
}
