import { useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { ContentDensityProvider } from '../density/ContentDensityProvider'
import type { ContentDensity } from '../density/density'
import { UiEnvironmentProvider } from '../environment'
import { OverlayHost } from '../services/OverlayHost'
import { Colors, Radius, Spacing } from '../tokens'
import { gallerySections } from './sections'

const DENSITIES: readonly ContentDensity[] = ['compact', 'split', 'comfortable']

/** Every control in every state, on made-up data. For development and for its pictures. */
export function GalleryScreen() {
  const [density, setDensity] = useState<ContentDensity>()
  const [hasRights, setHasRights] = useState(true)
  const [shown, setShown] = useState(gallerySections[0]?.name)
  const section = gallerySections.find(({ name }) => name === shown)
  return (
    <UiEnvironmentProvider permissions={hasRights ? ALL : NONE} isSuperAdmin={hasRights}>
      <View style={styles.page}>
        <View style={styles.bar}>
          {DENSITIES.map((name) => (
            <Choice
              key={name}
              label={name}
              isOn={density === name}
              onPress={() => setDensity(name)}
            />
          ))}
          <Choice label="权限" isOn={hasRights} onPress={() => setHasRights(!hasRights)} />
        </View>
        <View style={styles.bar} testID="gallery-sections">
          {gallerySections.map(({ name }) => (
            <Choice key={name} label={name} isOn={name === shown} onPress={() => setShown(name)} />
          ))}
        </View>
        <ContentDensityProvider density={density}>
          <OverlayHost>
            {section?.ownsScroll ? (
              <section.Section />
            ) : (
              <ScrollView contentContainerStyle={styles.content}>
                {section && <section.Section />}
              </ScrollView>
            )}
          </OverlayHost>
        </ContentDensityProvider>
      </View>
    </UiEnvironmentProvider>
  )
}

const ALL = ['*']
const NONE: readonly string[] = []

function Choice(props: {
  readonly isOn: boolean
  readonly onPress: () => void
  readonly label: string
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityState={{ selected: props.isOn }}
      onPress={props.onPress}
      style={[styles.choice, props.isOn && styles.chosen]}
    >
      <AppText compact role="label">
        {props.label}
      </AppText>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.background.tertiary },
  bar: { flexDirection: 'row', flexWrap: 'wrap', gap: Spacing.xs, padding: Spacing.sm },
  choice: {
    minHeight: 32,
    justifyContent: 'center',
    paddingHorizontal: Spacing.md,
    borderRadius: Radius.round,
    backgroundColor: Colors.background.primary,
  },
  chosen: { backgroundColor: Colors.primary.light },
  content: { padding: Spacing.lg, gap: Spacing.lg },
})
