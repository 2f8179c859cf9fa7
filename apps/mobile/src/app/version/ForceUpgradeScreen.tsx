import type { AppVersionPolicy } from '@corvane/shared/records'
import { ScrollView, StyleSheet } from 'react-native'
import { getInstalledAppVersion } from '../../services/config/runtimeConfig'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { PageContainer } from '../../ui/containers/PageContainer'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'
import { newerVersionLabel, openNewerVersion } from './newerVersion'
import { getForceUpgradeCopy, installedVersionText } from './texts'

interface ForceUpgradeScreenProps {
  readonly policy: AppVersionPolicy | undefined
}

/** A version that the server refuses could only lose work, so there is no way past this. */
export function ForceUpgradeScreen({ policy }: ForceUpgradeScreenProps) {
  const installedVersion = getInstalledAppVersion()
  const { title, description } = getForceUpgradeCopy(policy, installedVersion)
  return (
    <PageContainer testID="force-upgrade-screen">
      <ScrollView contentContainerStyle={styles.content}>
        <AppIcon name="AlertTriangle" size={64} color={Colors.warning.main} />
        <AppText role="display" style={styles.text}>
          {title}
        </AppText>
        <AppText role="title" style={styles.text}>
          {description}
        </AppText>
        <AppText role="body" style={styles.text}>
          没上传的单据都在本机，更新后会自动上传。请不要删除应用或它的数据；无法更新时，请联系为您安装本应用的人。
        </AppText>
        <AppText role="label" style={styles.version}>
          {installedVersionText(installedVersion)}
        </AppText>
        <ActionButton fullWidth onPress={openNewerVersion} testID="force-upgrade-open-store">
          {newerVersionLabel}
        </ActionButton>
      </ScrollView>
    </PageContainer>
  )
}

const styles = StyleSheet.create({
  content: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
    width: '100%',
    maxWidth: 480,
    gap: Spacing.lg,
    paddingHorizontal: Spacing.xxl,
    paddingVertical: Spacing.lg,
  },
  text: { textAlign: 'center' },
  version: { color: Colors.text.secondary },
})
