/*
 * Draws the tab that mixes document kinds in one timeline. The filters, search and scope go into
 * one query together with the user id and permissions; the page that comes back is turned into
 * rows with day headings mixed in, and DocumentList draws them through renderRow. The same loaded
 * data also feeds the card context, so cards and rows describe one set of documents.
 */
import { useCallback, useMemo } from 'react'
import { StyleSheet } from 'react-native'
import { usePermissionCheck } from '../../services/rights/rights'
import { useAppSession } from '../../services/session/useAppSession'
import { AppText } from '../../ui/AppText'
import { useToday } from '../../ui/calendar/useToday'
import { heading } from '../../ui/heading'
import { Colors, Spacing } from '../../ui/tokens'
import { formatExchangePieceCountValue } from './cardContent'
import { DocumentCenterCard } from './DocumentCenterCard'
import { DocumentList } from './DocumentList'
import type { DocumentTabProps } from './tabs'
import type { DocumentTimelineRow } from './timelinePage'
import { buildDocumentTimelineRows, type DayHeading } from './timelineRows'
import { useCardContext } from './useCardContext'
import { useDocumentTimelinePage } from './useDocumentTimelinePage'

/** Documents of all kinds, day by day. */
export function AllDocuments({
  filters: { startDate, endDate },
  tenantId,
  shopId,
  searchQuery,
  hideVoided,
  onItemPress,
  isRowSelected,
  refreshing,
  onRefresh,
}: DocumentTabProps) {
  const { userId } = useAppSession()
  const { permissions } = usePermissionCheck()
  const query = { tenantId, shopId, searchQuery, hideVoided, startDate, endDate }
  const { data, ...page } = useDocumentTimelinePage({ ...query, userId, permissions })
  const today = useToday()
  // Rebuilt when the data or the day changes, so day headings that depend on today do not go stale
  // on a screen left open past midnight.
  const rows = useMemo(() => buildDocumentTimelineRows(data, today), [data, today])
  const context = useCardContext(data)
  // DocumentList redraws its rows when this function changes identity, so whatever a card depends
  // on has to be in the dependency list. Without isRowSelected there, the highlight could stay on
  // the card chosen before.
  const renderRow = useCallback(
    (row: DocumentTimelineRow | DayHeading) => {
      // The mere presence of the key marks a heading, whatever its value, so a timeline document
      // must not carry a kind property.
      if ('kind' in row) return <DayLabel {...row} />
      const { documentType, fields, pieceCounts, isVoidedOriginal } = row
      const pieces = formatExchangePieceCountValue(pieceCounts, false)
      return (
        <DocumentCenterCard
          showTypeLabel
          documentType={documentType}
          document={fields}
          context={{ ...context, pieces }}
          selected={isRowSelected(row)}
          isVoidedOriginal={isVoidedOriginal}
          onPress={() => onItemPress(row)}
        />
      )
    },
    [context, isRowSelected, onItemPress],
  )
  const list = { page, refreshing, onRefresh, renderRow }
  return <DocumentList {...list} rows={rows} />
}

function DayLabel({ dayKey, label }: DayHeading) {
  return (
    <AppText
      role="label"
      {...heading(2)}
      testID={`document-center-date-heading-${dayKey}`}
      style={styles.day}
    >
      {label}
    </AppText>
  )
}

const styles = StyleSheet.create({
  day: {
    paddingHorizontal: Spacing.lg,
    paddingTop: Spacing.md,
    paddingBottom: Spacing.xs,
    color: Colors.text.secondary,
  },
})
