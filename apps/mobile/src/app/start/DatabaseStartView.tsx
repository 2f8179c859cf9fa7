/*
 * Shows what stands in for the application while the local database isn't ready. Waiting gets a
 * loading view, with a text only during maintenance; a failure gets a page with its title and
 * advice. The actions on that page come in with the state itself: retrying is always offered,
 * while wiping the data appears only for a damaged file and passes through a question first.
 */
import { StyleSheet, View } from 'react-native'
import { DAMAGED_FILE } from '../../database/openFailure'
import type { DatabaseStart } from '../../database/useDatabaseStart'
import { shareAppLogs } from '../../services/runLog/shareAppLogs'
import { AppText } from '../../ui/AppText'
import { askIfSure } from '../../ui/alerts/askIfSure'
import { ActionButton } from '../../ui/business/ActionButton'
import { PageContainer } from '../../ui/containers/PageContainer'
import { heading } from '../../ui/heading'
import { AppIcon } from '../../ui/icons/AppIcon'
import { LoadingView } from '../../ui/LoadingView'
import { Colors, Spacing } from '../../ui/tokens'

type FailedStart = Extract<DatabaseStart, { readonly kind: 'failed' }>

/** The time until the shop's records can be read, or why they can't. */
export function DatabaseStartView({
  start,
}: {
  /**
   * The type shuts out the ready state, so the caller has to branch on it before rendering this
   * view.
   */
  readonly start: Exclude<DatabaseStart, { readonly kind: 'ready' }>
}) {
  // The check narrows the union, which lets the failed state be spread as props, retry and reset
  // included.
  if (start.kind === 'failed') return <FailedStartView {...start} />
  return <LoadingView text={start.kind === 'maintenance' ? '正在整理本机数据' : undefined} />
}

function FailedStartView({ failure, retry, reset }: FailedStart) {
  return (
    <PageContainer testID="database-start-failure" contentContainerStyle={styles.content}>
      <AppIcon name="Database" size={64} color={Colors.text.tertiary} />
      <AppText role="title" {...heading(1)} style={styles.text}>
        {failure.title}
      </AppText>
      <AppText role="body" style={[styles.text, styles.advice]}>
        {failure.advice}
      </AppText>
      <ActionButton fullWidth onPress={retry}>
        重试
      </ActionButton>
      <View style={styles.others}>
        <ActionButton variant="ghost" size="medium" onPress={shareAppLogs}>
          导出日志
        </ActionButton>
        {failure === DAMAGED_FILE && (
          <ActionButton
            variant="ghost"
            size="medium"
            textStyle={styles.danger}
            onPress={() => void askAndReset(reset)}
          >
            清空本机数据
          </ActionButton>
        )}
      </View>
    </PageContainer>
  )
}

/**
 * Wiping loses documents that were never uploaded, and no later sync can bring those back. So
 * reset runs only after a clear yes; any other answer leaves the data as it is.
 */
async function askAndReset(reset: () => void): Promise<void> {
  const isSure = await askIfSure({
    title: '清空本机数据？',
    message: '已上传的数据会在登录后重新下载。还没有上传的单据会永久丢失。',
    answer: '清空',
  })
  if (isSure) reset()
}

const styles = StyleSheet.create({
  content: {
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
    width: '100%',
    maxWidth: 480,
    gap: Spacing.lg,
    paddingHorizontal: Spacing.xxl,
  },
  text: { textAlign: 'center' },
  advice: { color: Colors.text.secondary },
  others: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center' },
  danger: { color: Colors.danger },
})
