/** How the answers about new arrivals are kept: whatever begins with `all` goes stale together. */

const ALL = ['new-arrivals'] as const

export interface FeedFilters {
  /** One's own posts instead of everybody's. */
  readonly isMine?: boolean | undefined
  readonly daysAgo?: number | undefined
  readonly marketplace?: string | undefined
  readonly category?: string | undefined
}

export const newArrivalsQueryKeys = {
  all: ALL,
  feed: (filters: FeedFilters) => [...ALL, 'feed', filters] as const,
  preview: (limit: number) => [...ALL, 'preview', limit] as const,
  detail: (id: string) => [...ALL, 'detail', id] as const,
  tenantSettings: () => [...ALL, 'tenant-settings'] as const,
} as const
