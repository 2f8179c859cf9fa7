/*
 * Renders the top of a document's page: the header, then a card on its cancellation and a card
 * with its remark. DocumentHeaderCards splits the document it gets into those three parts and
 * passes the other props on to the header untouched. Both cards decide for themselves whether
 * there is something to show and return null if not, so the parent holds no conditions.
 */
import { isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { StyleSheet } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { formatDateTime } from '../../../ui/dates'
import { DetailCard } from '../../../ui/detail/DetailCard'
import { DetailInfoRow } from '../../../ui/detail/DetailInfoRow'
import { Colors } from '../../../ui/tokens'
import { DocumentDetailHeader, type DocumentDetailHeaderProps } from './DocumentDetailHeader'

interface Cancellation {
  readonly status?: string | null | undefined
  readonly cancelledAt?: Date | null | undefined
  readonly cancelledReason?: string | null | undefined
}

/**
 * The three omitted props are read from the document instead, so the header and the cancellation
 * card are fed the same status and time and can't disagree.
 */
export interface DocumentHeaderCardsProps
  extends Omit<DocumentDetailHeaderProps, 'status' | 'cancelledAt' | 'billNo'> {
  readonly document: Cancellation & {
    readonly billNo: string
    readonly remark: string | null
  }
}

/** What heads the page of every document. */
export function DocumentHeaderCards({ document, ...header }: DocumentHeaderCardsProps) {
  const { billNo, status, cancelledAt, cancelledReason, remark } = document
  const cancellation = { status, cancelledAt, cancelledReason }
  return (
    <>
      <DocumentDetailHeader {...header} billNo={billNo} status={status} cancelledAt={cancelledAt} />
      <DocumentCancellationInfo {...cancellation} />
      <DocumentRemark remark={remark} />
    </>
  )
}

/** Nothing for a document in force. */
function DocumentCancellationInfo(cancellation: Cancellation) {
  const { cancelledAt, cancelledReason } = cancellation
  // The shared check decides, not the presence of a time: a cancelled document without cancelledAt
  // still gets its card, with "-" for the time.
  if (!isDocumentTerminalCancelled(cancellation)) return null
  return (
    <DetailCard title="作废信息">
      <DetailInfoRow
        label="作废时间"
        value={cancelledAt ? formatDateTime(cancelledAt) : '-'}
        valueColor={Colors.danger}
        showDivider={Boolean(cancelledReason)}
      />
      {cancelledReason && (
        <DetailInfoRow
          label="作废原因"
          value={cancelledReason}
          valueColor={Colors.danger}
          valueNumberOfLines={0}
        />
      )}
    </DetailCard>
  )
}

function DocumentRemark({ remark }: { readonly remark: string | null }) {
  // Null and an empty remark both leave the card out, so no title stands over nothing.
  if (!remark) return null
  return (
    <DetailCard title="备注">
      <AppText role="body" style={styles.remark}>
        {formatIdentifierCodeForDisplay(remark)}
      </AppText>
    </DetailCard>
  )
}

const styles = StyleSheet.create({ remark: { opacity: 0.8 } })
