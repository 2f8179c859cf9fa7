/** In which shops a member of staff works, with one role in each. One of the shops is theirs by default. */

import { SYSTEM_ROLES, type SystemRole } from '@corvane/shared/records'

export interface ShopAssignment {
  readonly roleId: string
  readonly isDefault: boolean
}

export interface ShopAssignments {
  /** By shop, in the order in which they were chosen. */
  readonly assignments: ReadonlyMap<string, ShopAssignment>
}

export type ShopAssignmentsAction =
  | { readonly type: 'toggleShop'; readonly shopId: string; readonly fallbackRoleId: string }
  | { readonly type: 'setRole'; readonly shopId: string; readonly roleId: string }
  | { readonly type: 'setDefault'; readonly shopId: string }

/** Whoever is hired where there is only one shop works there. */
export function initialShopAssignments(
  shops: readonly StaffOption[],
  roleId: string | undefined,
): ShopAssignments {
  const [only, ...others] = shops
  const isClear = only && others.length === 0 && roleId !== undefined
  return { assignments: new Map(isClear ? [[only.id, { roleId, isDefault: true }]] : []) }
}

/** The least of the roles that every business has: more is given on purpose. */
export function usualRoleId(roles: readonly Pick<SystemRole, 'id' | 'code'>[]): string | undefined {
  return (roles.find(({ code }) => code === SYSTEM_ROLES.SALESPERSON) ?? roles.at(-1))?.id
}

export function shopAssignmentsReducer(
  state: ShopAssignments,
  action: ShopAssignmentsAction,
): ShopAssignments {
  const { assignments } = state
  const { shopId } = action
  const current = assignments.get(shopId)
  switch (action.type) {
    case 'toggleShop': {
      if (current) return withDefault([...assignments].filter(([id]) => id !== shopId))
      const added = { roleId: action.fallbackRoleId, isDefault: false }
      return withDefault([...assignments, [shopId, added]])
    }
    case 'setRole': {
      if (!current || current.roleId === action.roleId) return state
      const changed = { ...current, roleId: action.roleId }
      return { assignments: new Map([...assignments, [shopId, changed]]) }
    }
    case 'setDefault': {
      if (!current) return state
      return withOnlyDefault([...assignments], shopId)
    }
    default:
      return state
  }
}

export function toShopRolesPayload({ assignments }: ShopAssignments) {
  return [...assignments].map(([shopId, { roleId, isDefault }]) => ({ shopId, roleId, isDefault }))
}

interface StaffOption {
  readonly id: string
  readonly name: string
}

/** Two shops of one name can't be told apart in a list; those without any can by their place. */
export function dedupeAddStaffOptions<Option extends StaffOption>(
  options: readonly Option[],
): readonly Option[] {
  const keyOf = ({ id, name }: StaffOption) => name.trim() || `id:${id}`
  const seen = new Set<string>()
  return options.filter((option) => {
    const isNew = !seen.has(keyOf(option))
    seen.add(keyOf(option))
    return isNew
  })
}

type Entries = readonly (readonly [string, ShopAssignment])[]

function withDefault(entries: Entries): ShopAssignments {
  const [first] = entries
  if (!first || entries.some(([, { isDefault }]) => isDefault)) {
    return { assignments: new Map(entries) }
  }
  return withOnlyDefault(entries, first[0])
}

function withOnlyDefault(entries: Entries, shopId: string): ShopAssignments {
  return {
    assignments: new Map(
      entries.map(([id, { roleId }]) => [id, { roleId, isDefault: id === shopId }]),
    ),
  }
}
