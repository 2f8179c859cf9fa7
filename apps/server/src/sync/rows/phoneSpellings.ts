import { canonicalPhoneNumber } from '@corvane/shared/records'
import type { Sql } from '../../database/database'
import { TYPED_PHONE } from '../../database/lookupColumns'

/** The phones, and how customers of the tenant have them stored who were entered as somebody typed: +86 138 0000 1004. */
export async function findPhoneSpellings(
  sql: Sql,
  tenantId: string,
  phones: readonly string[],
): Promise<readonly string[]> {
  const wanted = new Set(phones.map(canonicalPhoneNumber))
  const spelt = await sql.query<{ readonly phone: string }>(
    `select phone from customers
     where tenant_id = $1 and is_deleted is not true and ${TYPED_PHONE}`,
    [tenantId],
  )
  const others = spelt.map(({ phone }) => phone)
  return [...wanted, ...others.filter((phone) => wanted.has(canonicalPhoneNumber(phone)))]
}
