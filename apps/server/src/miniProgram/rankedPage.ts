import { type Page, sliceWechatMiniCatalogFrozenRanking } from '@corvane/shared/records'
import { Refusal } from '../accounts/refusal'

interface Cut {
  /** Says what was asked for: with a cursor of another question, the list begins anew. */
  readonly sessionKey: string
  readonly cursor?: string | undefined
  readonly limit: number
}

/** Whoever scrolls through what has changed meanwhile is told so: some of it would be skipped, or come twice. */
export function cutPage<Entry>(
  ranked: readonly Entry[],
  idOf: (entry: Entry) => string,
  { sessionKey, cursor, limit }: Cut,
): Page<Entry> | Refusal {
  const byId = new Map(ranked.map((entry) => [idOf(entry), entry]))
  const page = sliceWechatMiniCatalogFrozenRanking({
    orderedProductIds: [...byId.keys()],
    sessionKey,
    cursor,
    limit,
  })
  if ('expired' in page) {
    return new Refusal(409, 'CONCURRENT_MODIFICATION', { message: '内容有更新，请从头查看' })
  }
  return { ...page, list: page.list.flatMap((id) => byId.get(id) ?? []) }
}
