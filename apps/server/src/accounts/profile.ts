import { createHash } from 'node:crypto'
import type { AuthUser } from '@corvane/shared/records'
import type { Member } from './members'
import { Refusal } from './refusal'

/** The user as devices keep them, working in the given shop or else the default one. */
export function describeUser(member: Member, shopId = member.shops[0]?.id): AuthUser | Refusal {
  if (!shopId) {
    return new Refusal(403, 'AUTH_UNAUTHORIZED', { message: '您还没有可用的门店，请联系管理员' })
  }
  return {
    id: member.userId,
    username: member.phone,
    name: member.name,
    phone: member.phone,
    isSuperAdmin: member.isSuperAdmin,
    tenantId: member.tenantId,
    shopId,
    shops: member.shops.map(({ id, name, isDefault, role }) => ({
      id,
      name,
      tenantId: member.tenantId,
      isDefault,
      role: { ...role, permissions: [...role.permissions] },
    })),
  }
}

/** Another text whenever the user may do something else than before; devices then load their screens anew. */
export function permissionsRevision({ shops }: Member): string {
  const rights = shops.map(({ id, isDefault, role }) => [id, isDefault, role.id, role.permissions])
  return createHash('sha256').update(JSON.stringify(rights)).digest('hex').slice(0, 16)
}
