/*
 * Pins down the geometry of the floating button with plain numbers, without rendering anything.
 * The cases cover how far its upper left corner may go, where it first appears and when it has to
 * wait for a measurement. Most expected values follow from the window, the insets, the button's
 * side of 56 and the margins, so changing one of those constants breaks several cases at once.
 */
import { describe, expect, it } from 'vitest'
import {
  getGlobalVoiceButtonBounds,
  getHomeVoiceFabRestFromAnchor,
  getInitialGlobalVoiceButtonPosition,
  getScreenAgentFabLayoutRoute,
  shouldHideVoiceButtonUntilParked,
} from './placement'

const NO_INSETS = { top: 0, right: 0, bottom: 0, left: 0 }
/**
 * With these insets the lowest corner above the system bar is 844 - 34 - 56 = 754, from which the
 * phone cases count.
 */
const PHONE = {
  viewport: { width: 390, height: 844 },
  insets: { ...NO_INSETS, top: 47, bottom: 34 },
}

describe('the button stays', () => {
  // The sale reserves 34 + 132 = 166, hence 754 - 166 = 588. Measured bars replace that table: 800
  // - 120 - 8 - 56 = 616. In the tiny window the right edge would be -28, so the maximum is raised
  // to the minimum.
  it.each([
    ['on the home', { ...PHONE, routeName: 'Home' }, { minX: 12, maxX: 322, minY: 63, maxY: 742 }],
    ['above the bars of a sale', { ...PHONE, routeName: 'Sales' }, { maxY: 588 }],
    ['clear of the edge of any screen', { ...PHONE, insets: NO_INSETS }, { maxY: 844 - 56 - 72 }],
    [
      'on the bars once they are measured',
      { ...PHONE, routeName: 'SalesReturnExchange', dockHeight: 120, hostHeight: 800 },
      { maxY: 616 },
    ],
    [
      'on a window that is too small for it',
      { viewport: { width: 40, height: 40 }, insets: NO_INSETS },
      { minX: 12, maxX: 12, minY: 16, maxY: 16 },
    ],
  ])('%s', (_where, place, bounds) => {
    // A partial match, so a row names just the edges it is about.
    expect(getGlobalVoiceButtonBounds(place)).toMatchObject(bounds)
  })
})

it('begins beside its entry on the home, in the middle of entry screens, else at the lower right', () => {
  const home = { ...PHONE, routeName: 'Home' }
  // The lowest place, 742, lifted by 28.
  expect(getInitialGlobalVoiceButtonPosition(home)).toEqual({ x: 322, y: 714 })
  const rested = {
    ...home,
    homeRest: { x: 200, y: 500 },
    homeRestSource: 'business-analysis',
    hostOrigin: { x: 0, y: 24 },
  }
  // The resting place is given in the window, so the host's 24 is taken off.
  expect(getInitialGlobalVoiceButtonPosition(rested)).toEqual({ x: 200, y: 476 })
  const anchor = { x: 100, y: 300, width: 60, height: 80 }
  // 100 + 60 + 8 across, and 300 + (80 - 56) / 2 down.
  expect(getHomeVoiceFabRestFromAnchor(anchor)).toEqual({ x: 168, y: 312 })
  const sale = { ...PHONE, routeName: getScreenAgentFabLayoutRoute('sales') }
  expect(getInitialGlobalVoiceButtonPosition(sale).x).toBe((12 + 322) / 2)
})

// At 1100 the middle lies between 12 and 1032, which gives 522.
it.each([
  ['beside the lines where a wide screen has room', 1280, 1128],
  ['in the middle where the lines need the width', 1100, 522],
])('rests on the bars %s', (_where, width, x) => {
  const tablet = { viewport: { width, height: 752 }, insets: NO_INSETS, hostHeight: 752 }
  const sale = { ...tablet, routeName: 'ScreenAgentSales', dockHeight: 232 }
  expect(getInitialGlobalVoiceButtonPosition(sale)).toEqual({ x, y: 752 - 232 - 8 - 56 })
})

it('stands in the middle of the column whose bars keep a row for it', () => {
  const window = { viewport: { width: 1440, height: 852 }, insets: NO_INSETS, hostHeight: 852 }
  const sale = { ...window, routeName: 'ScreenAgentSales', dockHeight: 130, columnWidth: 440 }
  // The column's middle is at 1440 - 220 = 1220, less half the button.
  expect(getInitialGlobalVoiceButtonPosition(sale)).toEqual({ x: 1192, y: 852 - 130 - 8 - 56 })
})

it('is hidden until its place is known', () => {
  const isHidden = shouldHideVoiceButtonUntilParked
  // A height of 0 counts as not measured, even with a known host.
  expect(isHidden({ routeName: 'ScreenAgentSales', dockHeight: 0, hostHeight: 800 })).toBe(true)
  expect(isHidden({ routeName: 'ScreenAgentSales', dockHeight: 90, hostHeight: 800 })).toBe(false)
  // This route is neither centred nor the home, so it waits for nothing.
  expect(isHidden({ routeName: getScreenAgentFabLayoutRoute('salesDraft') })).toBe(false)
  expect(isHidden({ routeName: 'Home' })).toBe(true)
  expect(isHidden({ routeName: 'Home', homeRestSource: 'business-analysis' })).toBe(false)
})
