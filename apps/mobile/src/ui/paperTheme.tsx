/*
 * Dresses React Native Paper in the application's own colours, icons and text sizes. `theme` lays
 * our tokens over the kit's light theme, `buildAppPaperTheme` swaps in scaled fonts where the
 * density asks for them, and `PaperDensityProvider` hands the result to the components below it.
 * The density is read from context, so the provider has to stand inside the part of the tree whose
 * density it is to follow.
 */
import { type ReactNode, useMemo } from 'react'
import { configureFonts, MD3LightTheme, PaperProvider, useTheme } from 'react-native-paper'
import { useContentDensity } from './density/ContentDensityProvider'
import type { ContentDensity } from './density/density'
import { COMFORTABLE_SCALE, SPLIT_PANE_SCALE } from './density/tables'
import { AppIcon, type AppIconProps } from './icons/AppIcon'
import { Colors, Radius, Shadows, Spacing } from './tokens'
import { Typography } from './typography'

export { Typography }

const { background, border, overlay, primary, secondary, surface, tertiary, text } = Colors

/** Ready-made components look like our own; the rest of the kit stays as it comes. */
export const theme = {
  ...MD3LightTheme,
  colors: {
    ...MD3LightTheme.colors,
    primary: primary.main,
    primaryContainer: primary.light,
    onPrimary: text.onPrimary,
    onPrimaryContainer: primary.dark,
    secondary: secondary.main,
    secondaryContainer: secondary.light,
    onSecondary: text.onPrimary,
    onSecondaryContainer: secondary.dark,
    tertiary: tertiary.main,
    tertiaryContainer: tertiary.light,
    onTertiary: text.onPrimary,
    onTertiaryContainer: tertiary.dark,
    error: Colors.error.main,
    errorContainer: Colors.error.light,
    onError: text.onPrimary,
    onErrorContainer: '#991B1B',
    background: background.primary,
    surface: surface.primary,
    surfaceVariant: background.tertiary,
    surfaceDisabled: 'rgba(57, 58, 62, 0.08)',
    onSurface: text.primary,
    onSurfaceVariant: text.secondary,
    onSurfaceDisabled: 'rgba(57, 58, 62, 0.38)',
    onBackground: text.primary,
    outline: border.main,
    outlineVariant: border.light,
    inverseSurface: text.primary,
    inverseOnSurface: background.secondary,
    inversePrimary: primary.soft,
    shadow: '#000000',
    scrim: overlay.modal,
    backdrop: overlay.sheet,
    elevation: {
      level0: 'transparent',
      level1: background.secondary,
      level2: background.tertiary,
      level3: '#EEEEEE',
      level4: background.tertiary,
      level5: '#EEEEEE',
    },
  },
  spacing: Spacing,
  radius: Radius,
  shadows: Shadows,
  typography: Typography,
  customColors: Colors,
}

export type AppTheme = typeof theme

/**
 * The type is a promise, not a check: the hook returns whatever the nearest `PaperProvider` holds.
 * Under one with another theme, additions such as `spacing` and `customColors` would be missing at
 * run time.
 */
export const useAppTheme = () => useTheme<AppTheme>()

export function buildAppPaperTheme(density: ContentDensity): AppTheme {
  // Compact is the base size, so the shared object is returned as it is. The other densities get a
  // copy in which only the fonts differ.
  if (density === 'compact') return theme
  const scale = density === 'comfortable' ? COMFORTABLE_SCALE : SPLIT_PANE_SCALE
  return { ...theme, fonts: configureFonts({ config: scaledFonts(scale) }) }
}

/** Scales the kit's texts with the density where it stands, and draws its icons as ours. */
export function PaperDensityProvider({ children }: { readonly children: ReactNode }) {
  const density = useContentDensity()
  // Keeps the same theme object until the density changes, so that other renders don't pass a new
  // theme down to the kit's components.
  const scaledTheme = useMemo(() => buildAppPaperTheme(density), [density])
  return (
    <PaperProvider theme={scaledTheme} settings={{ icon: drawIcon }}>
      {children}
    </PaperProvider>
  )
}

function scaledFonts(scale: number) {
  // Starts from the kit's default fonts and returns sizes only. `configureFonts` merges them into
  // each variant, which therefore keeps its family, weight and letter spacing. A variant without a
  // usable size and line height is left out and stays as the kit has it.
  const sizes = Object.entries(configureFonts()).flatMap(([variant, font]) => {
    if (!('fontSize' in font) || !('lineHeight' in font)) return []
    const [fontSize, lineHeight] = [font.fontSize, font.lineHeight].map(Number)
    if (!Number.isFinite(fontSize) || !Number.isFinite(lineHeight)) return []
    // Rounds to whole points: at a scale of 1.1, a text of 14 in lines of 20 would become 15 in
    // lines of 22.
    const scaled = (size = 0) => Math.round(size * scale)
    return [[variant, { fontSize: scaled(fontSize), lineHeight: scaled(lineHeight) }]]
  })
  return Object.fromEntries(sizes)
}

/** The kit also hands over a direction and a text-scaling flag, which are nothing to a glyph. */
function drawIcon({ name, color, size }: AppIconProps) {
  return <AppIcon name={name} color={color} size={size} />
}
