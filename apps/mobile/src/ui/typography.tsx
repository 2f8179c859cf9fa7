/*
 * Builds the table of text styles from font families that are chosen once, when the module loads.
 * The platform decides on a system and a monospaced family, each wrapped in a small style object
 * that the entries spread before their own sizes. Amounts take the monospaced one, while
 * headlines, titles, body texts and the caption take the system one. Display and label entries
 * name no family and so get the platform's default.
 */
import { Platform, type TextStyle } from 'react-native'

/**
 * Menlo comes with iOS; every other platform gets the generic name.
 */
export const MONO_FONT_FAMILY = Platform.OS === 'ios' ? 'Menlo' : 'monospace'

/**
 * Undefined on a platform other than these two, since there is no default entry.
 */
const SYSTEM_FAMILY = Platform.select({ ios: 'PingFang SC', android: 'sans-serif' })
/**
 * Without a family the object stays empty, so spreading it leaves the key out altogether.
 */
const system: TextStyle = SYSTEM_FAMILY ? { fontFamily: SYSTEM_FAMILY } : {}
/**
 * Digits of equal width keep amounts from shifting as their figures change.
 */
const mono: TextStyle = { fontFamily: MONO_FONT_FAMILY }

/** For texts outside the type roles; screens draw through `AppText`. */
export const Typography = {
  displayLarge: { fontSize: 32, fontWeight: '800', letterSpacing: -0.5, lineHeight: 40 },
  displayMedium: { fontSize: 28, fontWeight: '800', letterSpacing: -0.5, lineHeight: 36 },
  displaySmall: { fontSize: 24, fontWeight: '700', letterSpacing: -0.3, lineHeight: 32 },
  amountLarge: { ...mono, fontSize: 20, fontWeight: '700', letterSpacing: -0.2, lineHeight: 26 },
  amountMedium: { ...mono, fontSize: 17, fontWeight: '700', letterSpacing: -0.15, lineHeight: 22 },
  headlineLarge: {
    ...system,
    fontSize: 22,
    fontWeight: '700',
    letterSpacing: -0.3,
    lineHeight: 28,
  },
  headlineMedium: {
    ...system,
    fontSize: 18,
    fontWeight: '700',
    letterSpacing: -0.2,
    lineHeight: 24,
  },
  titleLarge: { ...system, fontSize: 16, fontWeight: '600', letterSpacing: -0.2, lineHeight: 22 },
  titleMedium: { ...system, fontSize: 15, fontWeight: '600', letterSpacing: -0.1, lineHeight: 21 },
  bodyLarge: { ...system, fontSize: 15, fontWeight: '400', lineHeight: 22 },
  bodyMedium: { ...system, fontSize: 14, fontWeight: '400', lineHeight: 20 },
  bodySmall: { ...system, fontSize: 13, fontWeight: '400', lineHeight: 18 },
  labelLarge: { fontSize: 14, fontWeight: '600', letterSpacing: 0.1 },
  labelMedium: { fontSize: 12, fontWeight: '600', letterSpacing: 0.1 },
  labelSmall: { fontSize: 10, fontWeight: '600', letterSpacing: 0.2 },
  caption: { ...system, fontSize: 12, fontWeight: '400', lineHeight: 16 },
} satisfies Record<string, TextStyle>
