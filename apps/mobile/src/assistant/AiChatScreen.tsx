/*
 * Shows the conversation with the assistant, or a notice where the shop doesn't have the feature.
 * The session object from useAnalyticsSession does the work: questions, replies to cards, retries
 * and clearing go to it, and the outcome comes back as state, which is drawn as finished messages,
 * the answer still streaming and a card that blocks. Scrolling is kept apart in a hook that
 * remembers positions outside React's state. Card contexts decide which cards can still be
 * answered.
 */
import { AI_KPI_CARD_FOOTNOTE } from '@corvane/shared/records'
import { useMemo, useRef, useState } from 'react'
import {
  type LayoutChangeEvent,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  StyleSheet,
  View,
} from 'react-native'
import { useTenantFeatureFlagsStore } from '../services/features/tenantFeatureFlags'
import { useIsDeviceOffline } from '../services/offline/useIsDeviceOffline'
import { AppText } from '../ui/AppText'
import { presentCancellableAlertChoice } from '../ui/alerts/presentCancellableAlertChoice'
import { PageContainer } from '../ui/containers/PageContainer'
import { PlatformPressable } from '../ui/containers/PlatformPressable'
import { EntryFrame } from '../ui/entry/EntryFrame'
import { useHeaderAction } from '../ui/header/useHeaderAction'
import { LoadFailedView } from '../ui/LoadFailedView'
import { LoadingView } from '../ui/LoadingView'
import { contentColumn } from '../ui/layout/contentColumn'
import { NoAccessState } from '../ui/permissions/NoAccessState'
import { Colors, Radius, Spacing } from '../ui/tokens'
import { AnalyticsMessageRow, StreamingRow } from './AnalyticsMessageRow'
import { BlockingCardPanel } from './BlockingCardPanel'
import { ChatInput } from './ChatInput'
import type { AnalyticsCardContext } from './cards/registry'
import { selectActiveBlockingCard, selectIsLoading } from './chatState'
import { useAnalyticsSession } from './useAnalyticsSession'

/** Answers questions about the business with text, tables and charts. */
export function AiChatScreen() {
  // Conversation is a component of its own so that its hooks, the session among them, run only
  // where the feature is enabled.
  const isEnabled = useTenantFeatureFlagsStore(({ aiAssistantEnabled }) => aiAssistantEnabled)
  return isEnabled ? <Conversation /> : <NoAccessState title="本店未开通经营分析" message="" />
}

function Conversation() {
  const { scrollProps, onQuestionLayout } = useAnswerInSight()
  const [isTyping, setTyping] = useState(false)
  const { session, state, failure } = useAnalyticsSession()
  const { phase, messages, stream, error } = state
  const isAnswering = selectIsLoading(state)
  // For the roles user, assistant, user this is 2; with no question it is -1, which matches no
  // row, so none is measured.
  const lastQuestion = messages.map(({ role }) => role).lastIndexOf('user')
  // Kept the same object between renders, since the message rows are memoised and a new context
  // would redraw the last one with each streamed piece.
  const cardContext = useMemo<AnalyticsCardContext>(
    () => ({ onDecisionReply: (reply) => void session.reply(reply) }),
    [session],
  )
  const clear = async () => {
    const isSure = await presentCancellableAlertChoice({
      title: '清空对话？',
      message: '问过的问题和回答都会删除。',
      actions: [{ text: '清空', value: true }],
    })
    // Nothing is deleted unless the one action, with its value true, was chosen.
    if (isSure) await session.clear()
  }
  useHeaderAction(messages.length > 0 ? '清空' : undefined, () => void clear())

  // The early returns stand below all hooks, because React needs the same hooks in the same order
  // at each render.
  if (phase === 'hydrating') return <LoadingView />
  // An error takes the place of the whole conversation and is retried by loading; a failure is
  // shown below the messages and goes through the session's retry.
  if (error) return <LoadFailedView onRetry={() => void session.load()} />
  return (
    <PageContainer>
      <EntryFrame
        isStickyFooterFocused={isTyping}
        header={
          <AppText role="label" style={styles.disclaimer}>
            {AI_KPI_CARD_FOOTNOTE}
          </AppText>
        }
        stickyFooter={
          <ChatInput
            isAnswering={isAnswering}
            onAsk={(question) => void session.ask(question)}
            onStop={session.stop}
            onFocusChange={setTyping}
          />
        }
      >
        <ScrollView
          {...scrollProps}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={[contentColumn, styles.messages]}
        >
          {messages.length === 0 && <Suggestions onAsk={(text) => void session.ask(text)} />}
          {messages.map((message, place) => (
            <View key={message.id} onLayout={place === lastQuestion ? onQuestionLayout : undefined}>
              <AnalyticsMessageRow
                message={message}
                isFollowedBySame={messages[place + 1]?.role === message.role}
                cardContext={place === messages.length - 1 ? cardContext : SETTLED}
              />
            </View>
          ))}
          {stream && <StreamingRow stream={stream} cardContext={SETTLED} />}
          {failure && !isAnswering && (
            <PlatformPressable onPress={() => void session.retry()} style={styles.failure}>
              <AppText role="body" accessibilityLiveRegion="polite" style={styles.failureText}>
                {`${failure} · 重试`}
              </AppText>
            </PlatformPressable>
          )}
        </ScrollView>
        <BlockingCardPanel
          card={selectActiveBlockingCard(state)}
          context={isAnswering ? SETTLED : cardContext}
        />
      </EntryFrame>
    </PageContainer>
  )
}

/** Scrolls to the end, but never past the last question: an answer is read from its beginning. */
function useAnswerInSight() {
  const ref = useRef<ScrollView>(null)
  // A plain object that lives as long as the component: scroll events change it many times a
  // second and must not cause a render.
  const place = useRef({ offset: 0, question: 0 }).current
  // With the question at 900 and the offset at 300 it scrolls towards 900. While there is too
  // little below the question, the scroll stops at the end of the content, so each growth of the
  // answer moves it on until the offset reaches 900; from then on it does nothing.
  const follow = () => {
    // Who has read on is not called back.
    if (place.question > place.offset) ref.current?.scrollTo({ y: place.question, animated: false })
  }
  return {
    scrollProps: {
      ref,
      onContentSizeChange: follow,
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
        place.offset = nativeEvent.contentOffset.y
      },
      scrollEventThrottle: 16,
    },
    onQuestionLayout({ nativeEvent }: LayoutChangeEvent) {
      // Measured from the parent, which is the scroll view's content; a further view around the
      // row would make this the wrong distance.
      place.question = nativeEvent.layout.y
      // The content size may be reported before this place is known, so following from there alone
      // could miss a new question.
      follow()
    },
  }
}

/** Cards can be answered once their answer is complete, and before the next question. */
const SETTLED: AnalyticsCardContext = { onDecisionReply: () => undefined, disabled: true }

function Suggestions({ onAsk }: { readonly onAsk: (question: string) => void }) {
  const isOffline = useIsDeviceOffline()
  return (
    <View style={styles.suggestions}>
      <AppText role="title" style={styles.greeting}>
        想了解什么？
      </AppText>
      {SUGGESTIONS.map((question) => (
        <PlatformPressable
          key={question}
          disabled={isOffline}
          onPress={() => onAsk(question)}
          style={styles.suggestion}
        >
          <AppText role="body" style={isOffline ? styles.suggestionOff : styles.suggestionText}>
            {question}
          </AppText>
        </PlatformPressable>
      ))}
    </View>
  )
}

/**
 * Each text is the label, the React key and the question that is asked, so no two may be alike.
 */
const SUGGESTIONS = ['今天卖了多少？', '本月畅销款', '谁还欠款'] as const

const styles = StyleSheet.create({
  disclaimer: { paddingTop: Spacing.sm, color: Colors.text.secondary, textAlign: 'center' },
  messages: { paddingTop: Spacing.sm, paddingBottom: 6 },
  failure: { minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  failureText: { color: Colors.primary.main },
  suggestions: { gap: Spacing.sm, padding: Spacing.lg, paddingTop: Spacing.huge },
  greeting: { marginBottom: Spacing.sm, fontWeight: '600', textAlign: 'center' },
  suggestion: {
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: Spacing.lg,
    borderRadius: Radius.item,
    backgroundColor: Colors.background.primary,
  },
  suggestionText: { color: Colors.primary.main },
  suggestionOff: { color: Colors.text.tertiary },
})
