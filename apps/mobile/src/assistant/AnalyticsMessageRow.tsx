/*
 * Draws the rows of the chat: the finished messages, and the answer that is still coming in.
 * Assistant rows of both kinds go through AssistantShell, which sets the avatar at the left and
 * the cards above the text bubble. They differ in the text: a finished one is rendered as
 * Markdown, a streaming one as plain text with a cursor mark. User rows are laid out the other way
 * round.
 */
import type { AiCardAction } from '@corvane/shared/ai'
import { memo, type ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { AppText } from '../ui/AppText'
import { Colors, Shadows } from '../ui/tokens'
import { AnalyticsProse } from './AnalyticsProse'
import { type AnalyticsCardContext, InlineAiCards } from './cards/registry'
import type { AnalyticsStateMessage, AnalyticsStreamState } from './chatState'
import {
  ANALYTICS_AVATAR_GAP,
  ANALYTICS_AVATAR_SIZE,
  ANALYTICS_CHAT_HORIZONTAL_PADDING,
} from './layoutMetrics'
import { useAnalyticsChatLayoutMetrics } from './useAnalyticsLayout'

export interface AnalyticsMessageRowProps {
  /**
   * Compared by reference in memo, so a changed message has to arrive as a new object; one altered
   * in place would not be redrawn.
   */
  readonly message: AnalyticsStateMessage
  /** Messages of one side stand closer together. */
  readonly isFollowedBySame: boolean
  /**
   * Has to stay the same object while nothing changes, or the memoised row would be drawn again
   * with each streamed piece.
   */
  readonly cardContext: AnalyticsCardContext
}

/** Stays as it is while an answer comes in word by word. */
export const AnalyticsMessageRow = memo(function AnalyticsMessageRow({
  message,
  isFollowedBySame,
  cardContext,
}: AnalyticsMessageRowProps) {
  const { contentMaxWidth } = useAnalyticsChatLayoutMetrics()
  const { role, cards = [] } = message
  // Trimmed first, so that an answer of cards and white space alone gets no empty bubble.
  const text = message.text.trim()
  // Of two assistant messages in a row, the first gets 2 and the last 10.
  const marginBottom = isFollowedBySame ? 2 : 10
  if (role === 'assistant') {
    return (
      <View testID="analytics-chat-message-assistant" style={{ marginBottom }}>
        <AssistantShell cards={cards} cardContext={cardContext}>
          {text !== '' && <AnalyticsProse text={text} />}
        </AssistantShell>
      </View>
    )
  }
  // The avatar comes after the bubble and the row is packed to its end, which puts both at the
  // right. Cards of a user message are not drawn.
  return (
    <View
      testID="analytics-chat-message-user"
      style={[styles.row, styles.userRow, { marginBottom }]}
    >
      <View style={[styles.bubble, styles.userBubble, { maxWidth: contentMaxWidth }]}>
        <AppText role="title" style={styles.userText}>
          {text}
        </AppText>
      </View>
      <View style={[styles.avatar, styles.userAvatar]}>
        <AppText compact role="meta" style={[styles.initial, styles.userText]}>
          我
        </AppText>
      </View>
    </View>
  )
})

/** The answer as it comes in. Its text is shown as it stands: half a Markdown mark means nothing yet. */
export function StreamingRow({
  stream: { text, cards },
  cardContext,
}: {
  readonly stream: AnalyticsStreamState
  readonly cardContext: AnalyticsCardContext
}) {
  // Cards can already stand above the waiting notice. The text is compared untrimmed, so a first
  // piece of white space ends the notice.
  return (
    <View testID="analytics-streaming-footer" style={styles.streaming}>
      <AssistantShell cards={cards} cardContext={cardContext}>
        {text === '' ? (
          <View testID="streaming-bubble-pending" style={styles.pending}>
            <ActivityIndicator size="small" color={Colors.primary.main} />
            <AppText role="title" style={styles.pendingText}>
              正在查询经营数据...
            </AppText>
          </View>
        ) : (
          <AppText role="title" testID="streaming-bubble-text">
            {text} ▍
          </AppText>
        )}
      </AssistantShell>
    </View>
  )
}

function AssistantShell({
  cards,
  cardContext,
  children,
}: {
  readonly cards: readonly AiCardAction[]
  readonly cardContext: AnalyticsCardContext
  /**
   * False leaves out the bubble, while the avatar and the cards stay.
   */
  readonly children: ReactNode
}) {
  const { contentMaxWidth } = useAnalyticsChatLayoutMetrics()
  return (
    <View style={styles.row}>
      <View style={[styles.avatar, styles.assistantAvatar]}>
        <AppText compact role="meta" style={[styles.initial, styles.assistantInitial]}>
          经
        </AppText>
      </View>
      <View style={[styles.content, { maxWidth: contentMaxWidth }]}>
        <InlineAiCards cards={cards} context={cardContext} />
        {children && (
          <View
            testID="analytics-assistant-text-bubble"
            style={[styles.bubble, styles.assistantBubble]}
          >
            {children}
          </View>
        )}
      </View>
    </View>
  )
}

/**
 * Half the size as radius makes the avatar a circle whatever its size. The one corner of 4 instead
 * of 18 points to the speaker: bottom left for the assistant, bottom right for the user.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    paddingHorizontal: ANALYTICS_CHAT_HORIZONTAL_PADDING,
  },
  userRow: { justifyContent: 'flex-end' },
  streaming: { marginBottom: 10 },
  avatar: {
    width: ANALYTICS_AVATAR_SIZE,
    height: ANALYTICS_AVATAR_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: ANALYTICS_AVATAR_SIZE / 2,
  },
  assistantAvatar: {
    marginRight: ANALYTICS_AVATAR_GAP,
    backgroundColor: Colors.border.light,
  },
  userAvatar: { marginLeft: ANALYTICS_AVATAR_GAP, backgroundColor: Colors.primary.main },
  initial: { fontWeight: '700' },
  assistantInitial: { color: Colors.text.secondary },
  content: { flex: 1, minWidth: 0, alignItems: 'flex-start' },
  bubble: { flexShrink: 1, borderRadius: 18, paddingHorizontal: 14, paddingVertical: 10 },
  assistantBubble: {
    maxWidth: '100%',
    borderBottomLeftRadius: 4,
    backgroundColor: Colors.background.primary,
    ...Shadows.subtle,
  },
  userBubble: { borderBottomRightRadius: 4, backgroundColor: Colors.primary.main },
  userText: { color: Colors.text.onPrimary },
  pending: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  pendingText: { color: Colors.text.secondary },
})
