/*
 * Draws the design tokens themselves: text roles, colours, spacing, radii, shadows and icons.
 * Spacing, radii, shadows and icons are read from the token objects, so a new entry appears
 * without a change here, whereas roles and colours come from the two lists in this module. Each
 * colour is labelled with its contrast against white, worked out by contrastOnWhite.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import type { TypeRole } from '../density/tables'
import { AppIcon } from '../icons/AppIcon'
import { IconNames } from '../icons/names'
import { Colors, Radius, Shadows, Spacing } from '../tokens'
import { GalleryCard } from './GalleryCard'

const ROLES: readonly TypeRole[] = [
  'display',
  'title',
  'body',
  'formLabel',
  'label',
  'meta',
  'numeric',
  'action',
]

/**
 * The values must be written as # and six hex digits, because contrastOnWhite cuts the channels
 * out by position. The keys are the captions, shown in this order.
 */
const COLOURS = {
  主色: Colors.primary.main,
  成功: Colors.success.main,
  警示: Colors.warning.main,
  危险: Colors.danger,
  报表: Colors.tertiary.main,
  正文: Colors.text.primary,
  次要: Colors.text.secondary,
  提示: Colors.text.tertiary,
  停用: Colors.text.disabled,
  分隔: Colors.border.light,
  页面: Colors.background.tertiary,
}

export function TokensSection() {
  return (
    <>
      <GalleryCard title="文字">
        {ROLES.map((role) => (
          <AppText key={role} role={role}>{`${role} 黑色衬衫 A1024 ¥1,299.50`}</AppText>
        ))}
      </GalleryCard>
      <GalleryCard title="颜色">
        <View style={styles.wrap}>
          {Object.entries(COLOURS).map(([name, colour]) => (
            <View key={name} style={styles.swatch}>
              <View style={[styles.patch, { backgroundColor: colour }]} />
              <AppText role="meta">{`${name} ${contrastOnWhite(colour).toFixed(1)}`}</AppText>
            </View>
          ))}
        </View>
      </GalleryCard>
      <GalleryCard title="间距与圆角">
        <View style={styles.wrap}>
          {Object.entries(Spacing).map(([name, width]) => (
            <View key={name} style={styles.swatch}>
              <View style={[styles.bar, { width }]} />
              <AppText role="meta">{`${name} ${width}`}</AppText>
            </View>
          ))}
          {Object.entries(Radius).map(([name, borderRadius]) => (
            <View key={name} style={styles.swatch}>
              <View style={[styles.patch, styles.corner, { borderRadius }]} />
              <AppText role="meta">{`${name} ${borderRadius}`}</AppText>
            </View>
          ))}
        </View>
      </GalleryCard>
      <GalleryCard title="阴影">
        <View style={styles.wrap}>
          {Object.entries(Shadows).map(([name, shadow]) => (
            <View key={name} style={[styles.raised, shadow]}>
              <AppText role="meta">{name}</AppText>
            </View>
          ))}
        </View>
      </GalleryCard>
      <GalleryCard title="图标">
        <View style={styles.wrap}>
          {Object.keys(IconNames).map((name) => (
            <View key={name} style={styles.icon}>
              <AppIcon name={name} color={Colors.icon.muted} />
              <AppText role="meta" style={styles.name}>
                {name}
              </AppText>
            </View>
          ))}
        </View>
      </GalleryCard>
    </>
  )
}

/** How well a text of the colour reads on a white card; 4.5 and more is good for small text. */
function contrastOnWhite(hex: string): number {
  // The offsets skip the # and take two digits each, scaled to 0 to 1. A short form such as #fff
  // would leave nothing at offset 5 and turn the result into NaN.
  const channels = [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255)
  // Undoes the sRGB curve, since luminance has to be summed from linear light: dark channels are
  // divided, the others go through the power. The defaults never apply, as three offsets always
  // give three channels.
  const [r = 0, g = 0, b = 0] = channels.map((channel) =>
    channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4,
  )
  // The contrast ratio of WCAG, with white's luminance of 1 plus 0.05 on top. Black gives 1.05 /
  // 0.05 = 21 and white gives 1.05 / 1.05 = 1; the three weights add up to 1.
  return 1.05 / (0.2126 * r + 0.7152 * g + 0.0722 * b + 0.05)
}

/**
 * The bar has no width and the patch just a default radius, because each swatch passes its own
 * token value after these styles.
 */
const styles = StyleSheet.create({
  wrap: { flexDirection: 'row', flexWrap: 'wrap', gap: Spacing.md },
  swatch: { width: 88, gap: Spacing.xs },
  patch: { height: 40, borderRadius: Radius.medium },
  bar: { height: 12, backgroundColor: Colors.primary.main },
  corner: { backgroundColor: Colors.primary.soft },
  raised: {
    width: 96,
    height: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
  },
  icon: { width: 88, alignItems: 'center', gap: Spacing.xs },
  name: { alignSelf: 'stretch', textAlign: 'center' },
})
