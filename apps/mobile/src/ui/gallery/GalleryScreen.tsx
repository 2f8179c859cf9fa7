/*
 * Lets a developer pick one section and look at it under a chosen density and a set of switchable
 * conditions. Two scrolling bars of toggles write to three states: density and situation feed the
 * providers around the whole page, and the third holds the section on show. The section is then
 * drawn either inside a standard scrolling page or bare, depending on its own flag.
 */
import { type ReactNode, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { PageContainer } from '../containers/PageContainer'
import { ContentDensityProvider } from '../density/ContentDensityProvider'
import type { ContentDensity } from '../density/density'
import { Colors, Radius, Spacing } from '../tokens'
import { ORDINARY, Situation, SWITCHES } from './Situation'
import { type GallerySection, gallerySections } from './sections'

const DENSITIES: readonly ContentDensity[] = ['compact', 'split', 'comfortable']

/** Every control in every state, on made-up data. For development and for its pictures. */
export function GalleryScreen({
  sections = gallerySections,
}: {
  readonly sections?: readonly GallerySection[]
}) {
  // Undefined means that no density is forced. Pressing the active choice again returns to this,
  // so at most one of the three is on.
  const [density, setDensity] = useState<ContentDensity>()
  const [situation, setSituation] = useState(ORDINARY)
  // Read from sections on the first render only. An empty list gives undefined and no page is
  // drawn. The bar marks the active entry by object identity, so the entries should be the same
  // objects from render to render.
  const [shown, setShown] = useState(sections[0])
  return (
    <ContentDensityProvider density={density}>
      <Situation {...situation}>
        <View style={styles.page}>
          <Bar testID="gallery-situation">
            {DENSITIES.map((name) => (
              <Choice
                key={name}
                label={name}
                isOn={density === name}
                onPress={() => setDensity(density === name ? undefined : name)}
              />
            ))}
            {SWITCHES.map(({ label, name }) => (
              <Choice
                key={name}
                label={label}
                isOn={situation[name]}
                onPress={() => setSituation({ ...situation, [name]: !situation[name] })}
              />
            ))}
          </Bar>
          <Bar testID="gallery-sections">
            {sections.map((section) => (
              <Choice
                key={section.name}
                label={section.name}
                isOn={section === shown}
                onPress={() => setShown(section)}
              />
            ))}
          </Bar>
          {shown && <SectionPage key={shown.name} {...shown} />}
        </View>
      </Situation>
    </ContentDensityProvider>
  )
}

/**
 * A section that owns its scrolling, such as one built on a virtualized list, must not be nested
 * in another vertical ScrollView, which would leave it without a bounded height. The remaining
 * ones get padding and scrolling here.
 */
function SectionPage({ Section, ownsScroll }: GallerySection) {
  if (ownsScroll) return <Section />
  return (
    <PageContainer>
      <ScrollView contentContainerStyle={styles.content} testID="section">
        <Section />
      </ScrollView>
    </PageContainer>
  )
}

function Bar(props: { readonly testID: string; readonly children: ReactNode }) {
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      style={styles.bar}
      contentContainerStyle={styles.barContent}
      testID={props.testID}
    >
      {props.children}
    </ScrollView>
  )
}

function Choice(props: {
  readonly isOn: boolean
  readonly onPress: () => void
  readonly label: string
}) {
  return (
    <Pressable
      accessibilityRole="button"
      aria-pressed={props.isOn}
      onPress={props.onPress}
      style={[styles.choice, props.isOn && styles.chosen]}
    >
      <AppText compact role="label">
        {props.label}
      </AppText>
    </Pressable>
  )
}

/**
 * A ScrollView grows by default, so flexGrow 0 is what keeps the two bars at the height of their
 * buttons and leaves the rest to the section.
 */
const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: Colors.background.tertiary },
  bar: { flexGrow: 0 },
  barContent: { gap: Spacing.xs, paddingHorizontal: Spacing.sm, paddingTop: Spacing.xs },
  choice: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: Spacing.md,
    borderRadius: Radius.round,
    backgroundColor: Colors.background.primary,
  },
  chosen: { backgroundColor: Colors.primary.light },
  content: { padding: Spacing.lg, gap: Spacing.lg },
})
