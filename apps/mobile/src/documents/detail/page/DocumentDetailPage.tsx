/*
 * Shows a document's page in one of four states: failed, loading, not on this device, or ready.
 * When ready, the header and the flattened sections scroll in one virtualized list, with the
 * footer for actions below it. Callers prepare header, sections and actions; this code knows
 * nothing about the kind of document.
 */
import { type ReactElement, type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Observed } from '../../../queries/useObservable'
import { useSyncActions, useSyncStatus } from '../../../services/sync/requests/syncStore'
import { AppText } from '../../../ui/AppText'
import { EmptyState } from '../../../ui/business/EmptyState'
import { useLayoutDimensions } from '../../../ui/density/LayoutProvider'
import { DetailCard } from '../../../ui/detail/DetailCard'
import {
  DetailFooter,
  type DetailFooterIconAction,
  type DetailFooterPrimaryAction,
} from '../../../ui/detail/DetailFooter'
import { LoadFailedView } from '../../../ui/LoadFailedView'
import { LoadingView } from '../../../ui/LoadingView'
import { columnPadding } from '../../../ui/layout/contentColumn'
import { AppFlashList, FLASH_LIST_BASELINE } from '../../../ui/lists/AppFlashList'
import { Colors, Radius, Spacing } from '../../../ui/tokens'

export interface DetailSection {
  /**
   * Also part of the keys for the title row and the closing row, so two sections of a page must
   * not share a title.
   */
  readonly title: string
  /** Rows, each with a key. */
  readonly lines: readonly ReactElement[]
  /** What the lines come to. */
  readonly total?: string | undefined
}

export interface DocumentDetailPageProps {
  /**
   * Decides before `document` is looked at: an undefined document means missing only once reading
   * has ended without an error.
   */
  readonly reading: Pick<Observed<unknown>, 'loading' | 'error' | 'retry'>
  /** Undefined for one that this device doesn't have. */
  readonly document: object | undefined
  /** The cards above the lines. */
  readonly header: ReactElement | undefined
  /**
   * The lines of all sections end up in one list, so their keys should be unique across the page,
   * not just within a section.
   */
  readonly sections: readonly DetailSection[]
  readonly actions?: readonly DetailFooterIconAction[] | undefined
  readonly primaryAction?: DetailFooterPrimaryAction | undefined
  /** Dialogs, and what is drawn out of sight. */
  readonly children?: ReactNode
}

/** One page for the documents of every kind. */
export function DocumentDetailPage({ reading, document, ...page }: DocumentDetailPageProps) {
  // The order matters. An error comes first, so that retrying is offered even if loading is set
  // too; loading comes before the document, or a page still being read would briefly claim that
  // the document is missing.
  if (reading.error) return <LoadFailedView onRetry={reading.retry} />
  if (reading.loading) return <LoadingView />
  return document ? <ReadyPage {...page} /> : <MissingDocument />
}

/**
 * Offers a sync by hand. Nothing needs to be reloaded afterwards by this view: once the caller
 * passes a document, the page switches to the ready state.
 */
function MissingDocument() {
  const { requestSync } = useSyncActions()
  const { isSyncing } = useSyncStatus()
  const sync = { label: isSyncing ? '正在同步…' : '立即同步', icon: 'Sync' }
  return (
    <EmptyState
      icon="SalesOrder"
      title="本机没有这张单据，可能尚未同步"
      description="同步完成后会自动显示。"
      actions={[{ ...sync, primary: true, onPress: () => void requestSync('manual') }]}
    />
  )
}

/**
 * Leaves the footer out if there is neither an icon action nor a primary one. The children stand
 * outside the list, so scrolling can't unmount a dialog.
 */
function ReadyPage({
  header,
  sections,
  actions = [],
  primaryAction,
  children,
}: Omit<DocumentDetailPageProps, 'reading' | 'document'>) {
  const { width: windowWidth } = useLayoutDimensions()
  // The window's width serves for the first render; then `onLayout` puts in the width the list
  // really has, which is smaller where the page doesn't fill the window. The side padding of the
  // column is computed from it.
  const [width, setWidth] = useState(windowWidth)
  return (
    <View testID="document-detail-page" style={styles.page}>
      <AppFlashList
        data={sections.flatMap(rowsOf)}
        renderItem={({ item }) => item}
        keyExtractor={(row, index) => row.key ?? String(index)}
        estimatedItemSize={FLASH_LIST_BASELINE.estimatedSizes.card}
        ListHeaderComponent={header ?? null}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        style={styles.list}
        contentContainerStyle={[styles.content, columnPadding({}, width)]}
      />
      {(actions.length > 0 || primaryAction) && (
        <DetailFooter iconActions={actions} primaryAction={primaryAction} />
      )}
      {children}
    </View>
  )
}

/** Together they look like one card, though only those in sight are drawn. */
function rowsOf({ title, lines, total }: DetailSection): readonly ReactElement[] {
  // A section of n lines becomes n + 2 rows: three lines give a title, three rows and a closing
  // row, five in all. The closing row is there even without a total, as it carries the rounded
  // bottom corners. A total is compared with undefined, so an empty string still draws the total
  // row.
  return [
    <DetailCard key={`title-${title}`} title={title} style={styles.head} />,
    ...lines.map((line, index) => (
      <View key={line.key} style={[styles.row, index > 0 && styles.nextRow]}>
        {line}
      </View>
    )),
    <View
      key={`total-${title}`}
      style={[styles.row, styles.end, total !== undefined && styles.total]}
    >
      {total !== undefined && (
        <>
          <AppText role="body" style={styles.totalLabel}>
            合计
          </AppText>
          <AppText role="title" style={styles.totalValue}>
            {total}
          </AppText>
        </>
      )}
    </View>,
  ]
}

/**
 * `head` gives up its lower margin and corners so that the first line joins it without a gap.
 * `end` is at least as high as its corner radius, which leaves room for the rounding when it is
 * empty, and its margin separates one section from the next.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.background.tertiary },
  list: { flex: 1 },
  content: { paddingTop: Spacing.md, paddingBottom: Spacing.md },
  head: { marginBottom: 0, borderBottomLeftRadius: 0, borderBottomRightRadius: 0 },
  row: { marginHorizontal: Spacing.lg, backgroundColor: Colors.background.primary },
  nextRow: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: Colors.border.light },
  end: {
    minHeight: Radius.large,
    marginBottom: Spacing.md,
    borderBottomLeftRadius: Radius.large,
    borderBottomRightRadius: Radius.large,
  },
  total: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: Spacing.md,
    padding: Spacing.lg,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: Colors.border.light,
  },
  totalLabel: { color: Colors.text.secondary },
  totalValue: { flexShrink: 1, color: Colors.primary.main, fontWeight: '700', textAlign: 'right' },
})
