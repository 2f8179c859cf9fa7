/** Which keys a role holds while it is being edited. */

import {
  isPermission,
  needsPurchasePrice,
  PERMISSION_TREE,
  type Permission,
  type PermissionNode,
  PURCHASE_PRICE_VIEW_PERMISSION,
} from '@corvane/shared/records'

export interface PermissionGroup {
  readonly path: string
  readonly label: string
  readonly note?: string | undefined
  readonly sections: readonly PermissionSection[]
}

/** Keys that stand together: the group's own, or those of one of its parts. */
interface PermissionSection {
  readonly path: string
  readonly label: string | undefined
  readonly keys: readonly { readonly value: Permission; readonly label: string }[]
}

export const PERMISSION_GROUPS: readonly PermissionGroup[] = Object.entries(PERMISSION_TREE).map(
  ([path, node]) => ({
    path,
    label: node.label,
    note: node.note,
    sections: sectionsOf(path, node),
  }),
)

export function keysOfGroup({ sections }: PermissionGroup): readonly Permission[] {
  return sections.flatMap(({ keys }) => keys.map(({ value }) => value))
}

/** With a key that needs it, the purchase price comes along. */
export function addPermissions(
  held: readonly Permission[],
  added: readonly Permission[],
): readonly Permission[] {
  const price: readonly Permission[] = added.some(needsPurchasePrice)
    ? [PURCHASE_PRICE_VIEW_PERMISSION]
    : []
  return [...new Set([...held, ...added, ...price])]
}

/** Without the price, buying goes too. */
export function removePermissions(
  held: readonly Permission[],
  removed: readonly Permission[],
): readonly Permission[] {
  const hidesPrice = removed.includes(PURCHASE_PRICE_VIEW_PERMISSION)
  return held.filter((key) => !removed.includes(key) && !(hidesPrice && needsPurchasePrice(key)))
}

function sectionsOf(path: string, node: PermissionNode, label?: string): PermissionSection[] {
  const keys = Object.entries(node.permissions ?? {}).flatMap(([action, name]) => {
    const value = `${path}.${action}`
    return isPermission(value) ? [{ value, label: name }] : []
  })
  const parts = Object.entries(node.children ?? {}).flatMap(([name, child]) =>
    sectionsOf(`${path}.${name}`, child, child.label),
  )
  return keys.length > 0 ? [{ path, label, keys }, ...parts] : parts
}
