import { useEntityList } from '../../queries/useEntityList'

/** The tags that the business has defined, in its order. */
export function useCustomerTags(tenantId: string) {
  const { data: tags, loading, error } = useEntityList('customer_tags', { tenantId })
  return { tags, loading, error }
}
