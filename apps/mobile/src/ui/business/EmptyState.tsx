import { LinearGradient } from 'expo-linear-gradient'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from '../AppText'
import { useChromeSize } from '../density/useDensityTokens'
import { heading } from '../heading'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Spacing } from '../tokens'
import { ActionButton } from './ActionButton'
import { IconButton } from './IconButton'

export interface EmptyStateAction {
  readonly label: string
  readonly onPress: () => void
  /** The action that fills the screen. */
  readonly primary?: boolean | undefined
  /** Of a primary action: grey, and a press says why. */
  readonly blocked?: boolean | undefined
  /** Of any other action. */
  readonly icon?: string | undefined
}

export interface EmptyStateProps {
  readonly icon: string
  readonly title: string
  readonly description?: string | undefined
  readonly actions?: readonly EmptyStateAction[] | undefined
  readonly style?: StyleProp<ViewStyle>
}

/** In place of a list or a screen that has nothing yet. */
export function EmptyState({ icon, title, description, actions = [], style }: EmptyStateProps) {
  const descriptionWidth = useChromeSize(280)
  return (
    <View style={[styles.page, style]}>
      <LinearGradient
        colors={[Colors.primary.light, Colors.secondary.light]}
        start={{ x: 0, y: 0 }}
        end={{ x: 1, y: 1 }}
        style={styles.disc}
      >
        <AppIcon name={icon} size={56} color={Colors.primary.main} />
      </LinearGradient>
      <AppText role="title" {...heading(2)} style={styles.title}>
        {title}
      </AppText>
      {description && (
        <AppText role="body" style={[styles.description, { maxWidth: descriptionWidth }]}>
          {description}
        </AppText>
      )}
      {actions.length > 0 && (
        <View style={[styles.actions, !description && styles.belowTitle]}>
          {actions.map((action) => (
            <Action key={action.label} {...action} />
          ))}
        </View>
      )}
    </View>
  )
}

function Action({ label, onPress, primary, blocked, icon = '' }: EmptyStateAction) {
  if (!primary) {
    return <IconButton icon={icon} label={label} onPress={onPress} style={styles.action} />
  }
  return (
    <ActionButton size="medium" blocked={blocked} onPress={onPress} style={styles.primaryAction}>
      {label}
    </ActionButton>
  )
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: Spacing.xxl,
    paddingVertical: Spacing.huge,
  },
  disc: {
    width: 120,
    height: 120,
    alignItems: 'center',
    justifyContent: 'center',
    marginBottom: Spacing.xl,
    borderRadius: 60,
    overflow: 'hidden',
    backgroundColor: Colors.background.secondary,
  },
  title: {
    marginBottom: Spacing.sm,
    fontWeight: '600',
    letterSpacing: -0.5,
    textAlign: 'center',
  },
  description: {
    marginBottom: Spacing.xxl,
    color: Colors.text.secondary,
    textAlign: 'center',
  },
  actions: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: Spacing.md,
  },
  belowTitle: { marginTop: Spacing.lg },
  primaryAction: { minWidth: 160 },
  action: { minWidth: 100 },
})
