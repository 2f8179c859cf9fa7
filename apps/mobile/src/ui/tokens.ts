/** One light appearance: colours by what they mean, distances, corners and shadows. */

export const Colors = {
  primary: {
    main: '#0077F6',
    light: 'rgba(0, 119, 246, 0.08)',
    dark: '#0060C4',
    soft: '#529BEA',
  },
  secondary: { main: '#20C064', light: 'rgba(32, 192, 100, 0.08)', dark: '#1D873B' },
  tertiary: { main: '#8D57FC', light: 'rgba(141, 87, 252, 0.08)', dark: '#5E35B1' },
  error: { main: '#EF4444', light: 'rgba(239, 68, 68, 0.08)' },
  success: { main: '#20C064', light: 'rgba(32, 192, 100, 0.08)' },
  warning: { main: '#F59E0B', light: 'rgba(245, 158, 11, 0.08)' },
  danger: '#EF4444',
  text: {
    primary: '#111827',
    secondary: '#4B5563',
    tertiary: '#9CA3AF',
    label: '#4B5563',
    disabled: '#D1D5DB',
    onPrimary: '#FFFFFF',
  },
  interactive: {
    default: '#0077F6',
    hover: '#0060C4',
    disabled: '#E5E7EB',
    ripple: {
      lightOnDark: 'rgba(255, 255, 255, 0.12)',
      lightOnDarkStrong: 'rgba(255, 255, 255, 0.3)',
      darkOnLight: 'rgba(0, 0, 0, 0.12)',
    },
  },
  background: {
    primary: '#FFFFFF',
    secondary: '#F3F4F6',
    tertiary: '#F3F4F6',
    dashboard: '#FFFDF8',
    input: '#F9FAFB',
    inputHover: '#E5E7EB',
  },
  surface: { primary: '#FFFFFF', secondary: '#F3F4F6', elevated: '#FFFFFF' },
  brand: {
    accent: '#8D57FC',
    teal: '#20C064',
    purple: '#8D57FC',
    wechatPay: '#07C160',
    alipay: '#1677FF',
  },
  overlay: {
    backdropSoft: 'rgba(0, 0, 0, 0.30)',
    backdropDefault: 'rgba(0, 0, 0, 0.40)',
    modal: 'rgba(0, 0, 0, 0.48)',
    sheet: 'rgba(0, 0, 0, 0.40)',
    toast: 'rgba(0, 0, 0, 0.52)',
    imageBadge: 'rgba(0, 0, 0, 0.5)',
    floatingDark: 'rgba(17, 24, 39, 0.92)',
    primaryTintStrong: 'rgba(0, 119, 246, 0.9)',
    primaryTintSubtle: 'rgba(0, 119, 246, 0.04)',
    panelLight: 'rgba(255, 255, 255, 0.6)',
    imageIndicator: 'rgba(255, 255, 255, 0.5)',
    rippleDark: 'rgba(0, 0, 0, 0.1)',
    rippleLight: 'rgba(255, 255, 255, 0.2)',
  },
  onGradient: {
    primary: '#FFFFFF',
    secondary: 'rgba(255, 255, 255, 0.88)',
    muted: 'rgba(255, 255, 255, 0.72)',
    chevron: 'rgba(255, 255, 255, 0.6)',
    divider: 'rgba(255, 255, 255, 0.2)',
  },
  selection: {
    chipBackground: 'rgba(0, 119, 246, 0.08)',
    recordingOutline: 'rgba(0, 119, 246, 0.24)',
  },
  gradients: { sales: ['#FA632D', '#FF572E'], purchase: ['#20C064', '#1D873B'] },
  border: {
    light: '#E5E7EB',
    main: '#E5E7EB',
    default: '#E5E7EB',
    focus: '#0077F6',
    hairlineMuted: 'rgba(0, 0, 0, 0.06)',
    warningBand: '#FEEBC8',
  },
  status: {
    successLight: 'rgba(32, 192, 100, 0.08)',
    warningLight: 'rgba(245, 158, 11, 0.08)',
    errorLight: 'rgba(239, 68, 68, 0.08)',
    infoLight: 'rgba(0, 119, 246, 0.08)',
    errorTint: 'rgba(239, 68, 68, 0.08)',
  },
  icon: {
    accent: '#0077F6',
    muted: '#4B5563',
    subtle: '#9CA3AF',
    orders: '#0077F6',
    products: '#0077F6',
    inventory: '#0077F6',
    customers: '#0077F6',
    suppliers: '#0077F6',
    trending: '#0077F6',
    newArrivals: '#0077F6',
    staff: '#0077F6',
    roles: '#0077F6',
    shop: '#0077F6',
    payment: '#4B5563',
    receipt: '#4B5563',
    expense: '#4B5563',
    transfer: '#4B5563',
    reports: '#4B5563',
    purchaseReturn: '#4B5563',
    salesExchange: '#4B5563',
    category: '#4B5563',
    brand: '#4B5563',
    color: '#4B5563',
    size: '#4B5563',
    printer: '#4B5563',
    unit: '#9CA3AF',
    voice: '#9CA3AF',
    ocr: '#9CA3AF',
    barcode: '#9CA3AF',
  },
  misc: { shadow: '#000000', rankGold: '#FFD700', rankSilver: '#E0E0E0', rankBronze: '#CD7F32' },
  voiceFab: { main: '#0077F6', shadow: 'rgba(0, 119, 246, 0.35)' },
} as const

/**
 * The steps run from tight to wide: 0, 2, 4, 8, 12, 16, 24, 32 and 48, in density-independent
 * units. As plain numbers they can be added to measured distances: the recording banner puts
 * Spacing.sm on top of the safe-area inset, so an inset of 47 gives a margin of 55.
 */
export const Spacing = {
  none: 0,
  xxs: 2,
  xs: 4,
  sm: 8,
  md: 12,
  lg: 16,
  xl: 24,
  xxl: 32,
  huge: 48,
} as const

/**
 * Two vocabularies share the same values: input and medium are both 8, item and large both 12.
 * They are separate entries, so changing one leaves its twin as it was. The 999 of round is no
 * real measure but more than half the side of the views it is meant for: a pill 44 high needs just
 * 22 for full ends, and a square becomes a circle.
 */
export const Radius = {
  none: 0,
  input: 8,
  item: 12,
  card: 16,
  round: 999,
  small: 4,
  medium: 8,
  large: 12,
} as const

/**
 * These entries are computed once, while the module loads, by a function that stands further down.
 * That works because a function declaration is hoisted; turned into a const arrow function there,
 * it would throw here. From subtle through card and elevated to floating, drop and elevation rise
 * together (1, 2, 4, 8 and 1, 3, 6, 8), but opacity peaks at elevated with 0.22. Spreading none
 * adds no keys, so it does not clear a shadow that an earlier style has set.
 */
export const Shadows = {
  none: {},
  subtle: shadow({ drop: 1, opacity: 0.06, blur: 3, elevation: 1 }),
  card: shadow({ drop: 2, opacity: 0.14, blur: 8, elevation: 3 }),
  elevated: shadow({ drop: 4, opacity: 0.22, blur: 12, elevation: 6 }),
  floating: shadow({ drop: 8, opacity: 0.18, blur: 16, elevation: 8 }),
  small: shadow({ drop: 1, opacity: 0.1, blur: 2, elevation: 2 }),
  medium: shadow({ drop: 2, opacity: 0.15, blur: 4, elevation: 4 }),
} as const

/** How far the system's text size may enlarge a text. */
export const APP_MAX_FONT_SIZE_MULTIPLIER = 1.2
/** For texts in places that can't grow. */
export const COMPACT_MAX_FONT_SIZE_MULTIPLIER = 1.1

/**
 * Carries one look in both forms that React Native knows: the shadow properties for iOS and
 * elevation for Android. Neither is derived from the other, so a change of look has to adjust
 * both.
 */
function shadow(look: {
  /**
   * Downwards, as the sideways offset is fixed at 0.
   */
  readonly drop: number
  /**
   * A fraction from 0 to 1 that weakens the shared shadow colour.
   */
  readonly opacity: number
  /**
   * Becomes shadowRadius: the larger it is, the softer the edge.
   */
  readonly blur: number
  /**
   * On Android this also affects which of two overlapping siblings is drawn on top.
   */
  readonly elevation: number
}) {
  // Each call builds a new object, so no two entries of the table share a nested offset.
  return {
    shadowColor: '#1E293B',
    shadowOffset: { width: 0, height: look.drop },
    shadowOpacity: look.opacity,
    shadowRadius: look.blur,
    elevation: look.elevation,
  }
}
