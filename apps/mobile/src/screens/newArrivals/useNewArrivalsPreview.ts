/*
 * Loads a short list of posts once the session is settled and signed in, and logs failures with
 * whatever the server answered. The session state gates the query, and callers get a plain list
 * that is empty until data arrives.
 */
import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { createLogger } from '../../log/logger'
import { isApiClientError } from '../../services/network/apiError'
import { useAppSession } from '../../services/session/useAppSession'
import { postsApi } from './postsApi'
import { newArrivalsQueryKeys } from './queryKeys'

const STALE_MS = 300_000

const logger = createLogger('useNewArrivalsFeed')

/** The newest posts of all businesses. */
export function useNewArrivalsPreview(limit = 20) {
  const { isAuthenticated, isLoading: isAuthLoading } = useAppSession()
  const enabled = isAuthenticated && !isAuthLoading
  const { data, error, isLoading, isError, refetch } = useQuery({
    queryKey: newArrivalsQueryKeys.preview(limit),
    queryFn: () => postsApi.getFeedPreview(limit),
    staleTime: STALE_MS,
    enabled,
  })
  // Logging in an effect ties it to a change of the error or its context instead of to each
  // render.
  useEffect(() => {
    if (!error) return
    const answer = isApiClientError(error)
      ? { status: error.status, code: error.code, responseBody: error.responseBody }
      : {}
    const { message } = error
    logger.error('preview query failed', {
      limit,
      isAuthenticated,
      isAuthLoading,
      message,
      ...answer,
    })
  }, [error, limit, isAuthenticated, isAuthLoading])
  // A disabled query doesn't count as loading by itself, so !enabled is added; signed-out callers
  // therefore see isLoading as true.
  return { items: data?.items ?? [], isLoading: !enabled || isLoading, isError, refetch }
}
