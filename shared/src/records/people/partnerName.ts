/** Documents keep the names of customers and suppliers who are gone since. */

export const DELETED_PARTNER_SUFFIX = '(已删除)'

export function formatPartnerDisplayName(name: string, deleted = false): string {
  return deleted ? `${name} ${DELETED_PARTNER_SUFFIX}` : name
}
