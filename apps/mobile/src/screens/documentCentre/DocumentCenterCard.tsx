/*
 * Draws one document as a pressable card: a header with a leading mark, a name and status badges,
 * then the date, the figures and the notes. The stored document is first reduced to card data, and
 * that data is then described as content for its type, so the drawing code below does not branch
 * on the document type for its texts. A voided document keeps its layout and is shown in faded
 * colours instead.
 */
import { formatPaymentMethodLabel } from '@corvane/shared/ledger'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { OrderStatusBadge } from '../../ui/business/OrderStatus'
import { PartnerName } from '../../ui/business/PartnerName'
import { formatDateTime } from '../../ui/dates'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { ListItemCard } from '../../ui/detail/ListItemCard'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { type CardContext, type DocumentCardContent, describeDocumentCard } from './cardContent'
import { toDocumentCardData } from './cardData'
import { type DocumentType, documentTypeLabel } from './categories'
import { DocumentStatsBar } from './DocumentStatsBar'
import { useDocumentPartnerDeleted } from './partnerStatus'
import { DOCUMENT_TYPE_COLORS } from './typeColors'

export interface DocumentCenterCardProps {
  readonly documentType: DocumentType
  /** The stored document. */
  readonly document: object
  /**
   * Shared lookups for the cards of a list. openAmounts is used to build the card data, and the
   * whole context is used again to describe it, so a change in it can alter both.
   */
  readonly context: CardContext
  readonly selected: boolean
  /** Among documents of other kinds. */
  readonly showTypeLabel?: boolean | undefined
  /** A receipt or payment that another record has undone. */
  readonly isVoidedOriginal?: boolean | undefined
  readonly onPress: () => void
}

/**
 * Two notions of void meet here. data.isVoided comes from the document and greys the mark, title
 * and figures, while isVoidedOriginal comes from the caller and just adds a cancelled badge in
 * front of the document's own status. A card with isVoidedOriginal set and data.isVoided unset
 * therefore shows two badges in normal colours.
 */
export function DocumentCenterCard({
  documentType,
  document,
  context,
  selected,
  showTypeLabel = false,
  isVoidedOriginal = false,
  onPress,
}: DocumentCenterCardProps) {
  // Has to come first: describeDocumentCard works on this reduced data and not on the stored
  // document.
  const data = toDocumentCardData(documentType, document, context.openAmounts)
  const content = describeDocumentCard(documentType, data, context)
  // The title may be empty, in which case the name shows the placeholder. LeadingMark gets the
  // bare title, so a placeholder does not lend its first letter to the avatar.
  const { title, placeholder, partner, stats, notes, paymentMethod, isEmbedded } = content
  // Called with or without a partner, because a hook may not sit behind a condition.
  const isPartnerDeleted = useDocumentPartnerDeleted(partner)
  return (
    <ListItemCard
      testID={`document-center-row-${documentType}-${data.billNo}`}
      onPress={onPress}
      activeOpacity={0.7}
      contentPaddingHorizontal={Spacing.md}
      style={[styles.card, selected && styles.selected]}
      header={
        <View style={styles.header}>
          <LeadingMark
            documentType={documentType}
            content={content}
            isVoided={data.isVoided}
            showTypeLabel={showTypeLabel}
          />
          <View style={styles.name}>
            <PartnerName
              name={title || placeholder}
              deleted={isPartnerDeleted}
              testID="document-center-row-title"
              style={[styles.title, data.isVoided && styles.voidedTitle]}
            />
          </View>
          {isEmbedded && (
            <AppText role="meta" testID="document-center-row-embedded-label" style={styles.tag}>
              随单
            </AppText>
          )}
          {isVoidedOriginal && <OrderStatusBadge size="small" status="cancelled" />}
          <OrderStatusBadge size="small" status={data.status} />
        </View>
      }
    >
      <AppText role="meta" style={styles.date}>
        {formatDateTime(data.date)}
      </AppText>
      <DocumentStatsBar items={stats} isFaded={data.isVoided} />
      <Notes notes={notes} paymentMethod={paymentMethod} />
    </ListItemCard>
  )
}

/** The kind of the document, or whom it is with. */
function LeadingMark({
  documentType,
  content: { title, partner },
  isVoided,
  showTypeLabel,
}: {
  readonly documentType: DocumentType
  readonly content: DocumentCardContent
  readonly isVoided: boolean
  readonly showTypeLabel: boolean
}) {
  // Both sizes are read before the early returns below, since hooks must run in the same order on
  // each render, even though the pill has no use for iconSize.
  const side = useChromeSize(26)
  const iconSize = useChromeSize(16)
  const { main, light } = DOCUMENT_TYPE_COLORS[documentType]
  // Being voided outweighs the colour of the type, for the text or icon as well as for the
  // background behind it.
  const color = isVoided ? Colors.text.disabled : main
  const backgroundColor = isVoided ? Colors.background.tertiary : light
  // In a mixed list the kind matters more than the partner, so the pill takes the place of the
  // avatar even when there is a partner.
  if (showTypeLabel) {
    return (
      <View
        testID="document-center-row-type-pill"
        style={[styles.pill, { minHeight: side, backgroundColor }]}
      >
        <AppText
          role="label"
          testID="document-center-row-type-label"
          style={[styles.mark, { color }]}
        >
          {documentTypeLabel(documentType)}
        </AppText>
      </View>
    )
  }
  // Without a partner there is nobody to stand for, so the header begins with the name.
  if (!partner) return null
  // Destructuring a string takes its first code point, not its first UTF-16 unit, so a character
  // outside the basic plane is not cut in half. A title of " amy" gives "a", drawn as "A"; a blank
  // title gives undefined, and the partner's icon is drawn instead.
  const [initial] = title.trim()
  return (
    <View
      aria-hidden
      style={[
        styles.avatar,
        { width: side, height: side, borderRadius: side / 2, backgroundColor },
      ]}
    >
      {initial ? (
        <AppText role="label" style={[styles.mark, { color }]}>
          {initial.toUpperCase()}
        </AppText>
      ) : (
        <AppIcon
          name={partner.partnerTable === 'customers' ? 'User' : 'Store'}
          size={iconSize}
          color={color}
        />
      )}
    </View>
  )
}

/**
 * Each note is its own React key, so the notes of one document have to differ from one another.
 */
function Notes({ notes, paymentMethod }: Pick<DocumentCardContent, 'notes' | 'paymentMethod'>) {
  // Returning null also drops the top margin of the row, which would otherwise leave a gap under
  // the figures.
  if (notes.length === 0 && !paymentMethod) return null
  return (
    <View style={styles.notes}>
      {notes.map((note) => (
        <AppText key={note} role="meta" numberOfLines={1} style={styles.note}>
          {note}
        </AppText>
      ))}
      {paymentMethod && (
        <AppText role="label" style={styles.tag}>
          {formatPaymentMethodLabel(paymentMethod)}
        </AppText>
      )}
    </View>
  )
}

/**
 * The card has a transparent border of the same width as the selected one. Selecting changes just
 * the colour, so the card keeps its size and the rows below it do not shift.
 */
const styles = StyleSheet.create({
  card: { marginHorizontal: Spacing.sm, borderWidth: 2, borderColor: 'transparent' },
  selected: { borderColor: Colors.primary.main },
  header: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    paddingHorizontal: Spacing.md,
    paddingTop: Spacing.md,
    paddingBottom: Spacing.xs,
  },
  name: { flex: 1, minWidth: 0 },
  title: { fontWeight: '600' },
  voidedTitle: { color: Colors.text.secondary },
  pill: {
    justifyContent: 'center',
    paddingHorizontal: Spacing.sm,
    borderRadius: Radius.round,
  },
  avatar: { alignItems: 'center', justifyContent: 'center' },
  mark: { fontWeight: '600' },
  date: {
    marginBottom: Spacing.sm,
    color: Colors.text.tertiary,
    fontVariant: ['tabular-nums'],
  },
  notes: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    marginTop: Spacing.sm,
  },
  note: { flexShrink: 1, color: Colors.text.secondary },
  tag: {
    paddingHorizontal: Spacing.sm,
    paddingVertical: Spacing.xxs,
    borderRadius: Radius.small,
    backgroundColor: Colors.background.tertiary,
    color: Colors.text.secondary,
    overflow: 'hidden',
  },
})
