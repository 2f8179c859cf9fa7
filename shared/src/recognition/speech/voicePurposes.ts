/** Which voice purpose yields which kind of input, and who normalises it. */

import { cleanAsrTrailingPunctuation, prepareCompactAsrText } from './voiceFilters'
import {
  buildVoiceNormalizeResult,
  normalizeAttributeSizeField,
  normalizeDocumentCenterSearch,
  normalizeIpv4AddressField,
  normalizeOrderBillSearch,
  normalizePartnerSearchField,
  normalizePlainTextField,
  normalizePriceDecimal,
  normalizeProductCodeField,
  normalizeProductListSearch,
  normalizeQuantityInteger,
  normalizeStatementSearchField,
} from './voiceNormalisers'
import { normalizePurchaseAgentTranscript, normalizeQuickSaleTranscript } from './voiceTranscripts'
import {
  AI_CHAT_MESSAGE,
  type AsrEvent,
  ATTRIBUTE_SIZE_FIELD,
  DOCUMENT_CENTER_SEARCH,
  FORM_VOICE_PURPOSE_IDS,
  IPV4_ADDRESS_FIELD,
  ORDER_BILL_SEARCH,
  PARTNER_SEARCH_FIELD,
  PLAIN_TEXT_FIELD,
  PRICE_DECIMAL,
  PRODUCT_CODE_FIELD,
  PRODUCT_LIST_SEARCH,
  PURCHASE_AGENT_TRANSCRIPT,
  QUANTITY_INTEGER,
  QUICK_SALE_TRANSCRIPT,
  STATEMENT_SEARCH_FIELD,
  type VoiceAsrInput,
  type VoiceInputKind,
  type VoiceNormalizeResult,
  type VoicePurposeHandler,
  type VoicePurposeId,
} from './voiceTypes'

interface VoicePurpose {
  readonly inputKind: VoiceInputKind
  readonly handler: VoicePurposeHandler
}

/**
 * Typing the table by VoicePurposeId makes the compiler ask for an entry whenever a purpose is
 * added. The input kind is read from here directly, while the handlers are copied into a map where
 * they can be replaced.
 */
const VOICE_PURPOSES: Readonly<Record<VoicePurposeId, VoicePurpose>> = {
  [QUICK_SALE_TRANSCRIPT]: { inputKind: 'text', handler: normalizeQuickSaleTranscript },
  [PURCHASE_AGENT_TRANSCRIPT]: { inputKind: 'text', handler: normalizePurchaseAgentTranscript },
  [AI_CHAT_MESSAGE]: { inputKind: 'text', handler: normalizePlainTextField },
  [PRODUCT_LIST_SEARCH]: { inputKind: 'text', handler: normalizeProductListSearch },
  [QUANTITY_INTEGER]: { inputKind: 'integer', handler: normalizeQuantityInteger },
  [PRICE_DECIMAL]: { inputKind: 'decimal', handler: normalizePriceDecimal },
  [PLAIN_TEXT_FIELD]: { inputKind: 'text', handler: normalizePlainTextField },
  [PARTNER_SEARCH_FIELD]: { inputKind: 'text', handler: normalizePartnerSearchField },
  [STATEMENT_SEARCH_FIELD]: { inputKind: 'text', handler: normalizeStatementSearchField },
  [PRODUCT_CODE_FIELD]: { inputKind: 'text', handler: normalizeProductCodeField },
  [ATTRIBUTE_SIZE_FIELD]: { inputKind: 'text', handler: normalizeAttributeSizeField },
  [IPV4_ADDRESS_FIELD]: { inputKind: 'text', handler: normalizeIpv4AddressField },
  [ORDER_BILL_SEARCH]: { inputKind: 'text', handler: normalizeOrderBillSearch },
  [DOCUMENT_CENTER_SEARCH]: { inputKind: 'text', handler: normalizeDocumentCenterSearch },
}

/** The engine of what the server's relay has heard. */
export const CLOUD_ASR_ENGINE = 'doubao'

/**
 * Empty until registerVoicePurposes runs, so importing the module alone registers nothing.
 */
const handlers = new Map<string, VoicePurposeHandler>()
let isRegistered = false

/**
 * Later calls do nothing, which keeps a handler that was replaced in the meantime. The first call
 * writes every entry, so it also overwrites a handler set before it.
 */
export function registerVoicePurposes(): void {
  if (isRegistered) return
  for (const [purpose, { handler }] of Object.entries(VOICE_PURPOSES)) {
    handlers.set(purpose, handler)
  }
  isRegistered = true
}

/**
 * Replaces one handler without touching isRegistered. To last, a replacement must follow the first
 * registerVoicePurposes call.
 */
export function registerVoicePurposeHandler(
  purpose: VoicePurposeId,
  handler: VoicePurposeHandler,
): void {
  handlers.set(purpose, handler)
}

/** The cloud recogniser writes numbers and codes itself; its text stays as it is. */
export function normalizeVoiceForPurpose(
  purpose: VoicePurposeId,
  input: VoiceAsrInput,
): VoiceNormalizeResult {
  // Decided before the lookup, so cloud text needs no registration and also bypasses a replaced
  // handler.
  if (input.engine === CLOUD_ASR_ENGINE) return passCloudText(input.rawText)
  const handler = handlers.get(purpose)
  if (!handler) throw new Error(`Voice purpose not registered: ${purpose}`)
  return handler(input)
}

/**
 * Joins the text as it stands now with what the recogniser reported. The two may differ after an
 * edit, so eventText keeps the recogniser's version, which the transcript normaliser compares
 * before it relies on the timings.
 */
export function buildVoiceAsrInput(text: string, event?: AsrEvent | undefined): VoiceAsrInput {
  // Without an event no engine is set, so normalizeVoiceForPurpose hands the text to the purpose's
  // handler.
  if (!event) return { rawText: text }
  return {
    rawText: text,
    tokens: event.tokens,
    timestamps: event.timestamps,
    eventText: cleanAsrTrailingPunctuation(event.text),
    engine: event.engine,
  }
}

export function getVoicePurposeInputKind(purpose: VoicePurposeId): VoiceInputKind {
  // Object.hasOwn also rejects inherited names such as toString, which plain indexing would find
  // on the prototype.
  if (!Object.hasOwn(VOICE_PURPOSES, purpose)) {
    throw new Error(`Unknown voice purpose input kind: ${purpose}`)
  }
  return VOICE_PURPOSES[purpose].inputKind
}

/**
 * Looks up every form purpose for the sake of the exception alone: the first id without a table
 * entry throws, and the kinds are discarded.
 */
export function assertFormVoicePurposeMeta(): void {
  FORM_VOICE_PURPOSE_IDS.forEach(getVoicePurposeInputKind)
}

function passCloudText(rawText: string): VoiceNormalizeResult {
  const result = buildVoiceNormalizeResult(prepareCompactAsrText(rawText), ['cloudAsrPassthrough'])
  // An empty text offers no candidate, but appliedSteps still tells which way it took.
  return result.primary === '' ? { ...result, candidates: [] } : result
}
