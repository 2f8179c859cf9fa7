/*
 * Checks how axis labels become a profile, and when a snapshot's axes no longer match the shop's.
 */
import { describe, expect, it } from 'vitest'
import { SCREEN_AGENT_DEFINITIONS } from './screens'
import { resolveScreenAgentSpecProfile, screenAgentSpecProfile } from './specProfile'

describe('colours and sizes, or axes of the shop', () => {
  // Blanks around a label are ignored, and one differing axis is enough for 'general'.
  it.each([
    [{ color: ' 颜色 ', size: '尺码' }, 'apparel'],
    [{ color: '颜色', size: '码数' }, 'general'],
  ])('%j speaks %s', (labels, profile) => {
    expect(screenAgentSpecProfile(labels)).toBe(profile)
  })

  it('a snapshot is stale once the shop has renamed its axes', () => {
    const renamed = { color: '颜色', size: '码数' }
    const context = { specAxes: { axis1: '颜色', axis2: '尺码' } }
    const { sales } = SCREEN_AGENT_DEFINITIONS
    // Without labels, the context is compared with the default ones.
    expect(resolveScreenAgentSpecProfile(sales, context)).toBe('apparel')
    expect(resolveScreenAgentSpecProfile(sales, context, renamed)).toBe('stale')
    // Missing axes count as stale; they don't fall back to the defaults.
    expect(resolveScreenAgentSpecProfile(sales, {})).toBe('stale')
    const current = { specAxes: { axis1: '颜色', axis2: '码数' } }
    expect(resolveScreenAgentSpecProfile(sales, current, renamed)).toBe('general')
  })
})
