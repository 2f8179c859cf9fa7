import { useLayoutDimensions } from '../ui/density/LayoutProvider'
import { CONTENT_MAX_WIDTH } from '../ui/layout/contentColumn'
import { getAnalyticsLayoutMetrics } from './layoutMetrics'

/** Follows the window; on wide screens the conversation stands in one column. */
export function useAnalyticsChatLayoutMetrics() {
  const { width } = useLayoutDimensions()
  return getAnalyticsLayoutMetrics(Math.min(width, CONTENT_MAX_WIDTH))
}
