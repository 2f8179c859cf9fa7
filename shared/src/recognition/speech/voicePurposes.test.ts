/*
 * Checks how a purpose and a recogniser's text are turned into a normalised result, and when
 * handlers must be in place for that. Handlers live in module state, so the module is imported
 * anew before each test and reached through `purposes` instead of a static import.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'

describe('spoken input by its purpose', () => {
  let purposes: typeof import('./voicePurposes')

  beforeEach(async () => {
    vi.resetModules()
    purposes = await import('./voicePurposes')
  })

  it('needs the handlers to be registered, and keeps one that was put in their place', () => {
    const { normalizeVoiceForPurpose, registerVoicePurposeHandler, registerVoicePurposes } =
      purposes
    const input = { rawText: '三十五件。' }
    expect(() => normalizeVoiceForPurpose('quantity.integer', input)).toThrow(
      'Voice purpose not registered: quantity.integer',
    )
    registerVoicePurposes()
    expect(normalizeVoiceForPurpose('quantity.integer', input)).toEqual({
      primary: '35',
      candidates: [{ text: '35', kind: 'primary' }],
      appliedSteps: ['compactAsr', 'extractInteger'],
    })
    const other = { primary: '1', candidates: [], appliedSteps: [] }
    registerVoicePurposeHandler('quantity.integer', () => other)
    // This second call returns early at isRegistered; filling the map again would undo the
    // replacement.
    registerVoicePurposes()
    expect(normalizeVoiceForPurpose('quantity.integer', input)).toBe(other)
  })

  it('takes the text of the cloud recogniser as it is, for every purpose', () => {
    // Nothing is registered in this test: text from this engine is returned before the handler
    // lookup, which would throw.
    const hear = (rawText: string) =>
      purposes.normalizeVoiceForPurpose('quantity.integer', { rawText, engine: 'doubao' })
    // The number words stay words; only the space after the comma and the closing mark go.
    expect(hear('T1003 三十八码， 两件。').primary).toBe('T1003 三十八码，两件')
    expect(hear('')).toEqual({
      primary: '',
      candidates: [],
      appliedSteps: ['cloudAsrPassthrough'],
    })
  })

  it('knows which fields take numbers', () => {
    const kinds = ['quantity.integer', 'price.decimal', 'aiChat.message'] as const
    expect(kinds.map(purposes.getVoicePurposeInputKind)).toEqual(['integer', 'decimal', 'text'])
    expect(purposes.assertFormVoicePurposeMeta).not.toThrow()
  })
})
