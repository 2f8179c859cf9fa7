import { AI_KPI_CARD_FOOTNOTE } from '@corvane/shared/records'
import { useMemo, useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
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
  const isEnabled = useTenantFeatureFlagsStore(({ aiAssistantEnabled }) => aiAssistantEnabled)
  return isEnabled ? <Conversation /> : <NoAccessState title="本店未开通经营分析" message="" />
}

function Conversation() {
  const scroll = useRef<ScrollView>(null)
  const [isTyping, setTyping] = useState(false)
  const { session, state, failure } = useAnalyticsSession()
  const { phase, messages, stream, error } = state
  const isAnswering = selectIsLoading(state)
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
    if (isSure) await session.clear()
  }
  useHeaderAction(messages.length > 0 ? '清空' : undefined, () => void clear())

  if (phase === 'hydrating') return <LoadingView />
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
          ref={scroll}
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={[contentColumn, styles.messages]}
          onContentSizeChange={() => scroll.current?.scrollToEnd({ animated: false })}
        >
          {messages.length === 0 && <Suggestions onAsk={(text) => void session.ask(text)} />}
          {messages.map((message, place) => (
            <AnalyticsMessageRow
              key={message.id}
              message={message}
              isFollowedBySame={messages[place + 1]?.role === message.role}
              cardContext={place === messages.length - 1 ? cardContext : SETTLED}
            />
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
