/*
 * Checks placePanel by plain arithmetic: the room is the window height less the anchor, the far
 * edge and a clearance of 20.
 */
import { describe, expect, it } from 'vitest'
import { type PanelPlace, type PanelSurroundings, placePanel } from './panelRoom'

const up: PanelPlace = {
  direction: 'up',
  topOffset: 0,
  bottomOffset: 60,
  maxHeight: 380,
  includeTopInset: true,
}
const down: PanelPlace = { ...up, direction: 'down', topOffset: 100 }
const phone: PanelSurroundings = {
  windowHeight: 800,
  topInset: 40,
  bottomInset: 20,
  keyboardHeight: 0,
}

describe('a panel', () => {
  it('that rises stands on the keyboard and ends below the status bar', () => {
    // The anchor is 60 + 300, and 800 - 360 - 40 - 20 leaves exactly the 380 asked for.
    expect(placePanel(up, { ...phone, keyboardHeight: 300 })).toEqual({
      anchor: 360,
      maxHeight: 380,
    })
    expect(placePanel(up, { ...phone, keyboardHeight: 400 }).maxHeight).toBe(280)
  })

  it('that drops down ends above the system buttons, or above the keyboard', () => {
    const noInset = { ...down, includeTopInset: false }
    // Here 500 - 100 - 20 - 20 leaves 360.
    expect(placePanel(noInset, { ...phone, windowHeight: 500 }).maxHeight).toBe(360)
    // The keyboard replaces the bottom inset and is not added to it: 800 - 140 - 400 - 20 is 240.
    expect(placePanel(down, { ...phone, keyboardHeight: 400 })).toEqual({
      anchor: 140,
      maxHeight: 240,
    })
  })

  it('never shrinks to nothing', () => {
    // The room would be -20 upwards and -60 downwards, so both are raised to 160.
    const crowded = { ...phone, windowHeight: 400, keyboardHeight: 300 }
    expect(placePanel(up, crowded).maxHeight).toBe(160)
    expect(placePanel(down, crowded).maxHeight).toBe(160)
  })
})
