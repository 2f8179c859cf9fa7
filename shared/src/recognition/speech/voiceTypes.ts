/** What staff may say where: each field that listens names the purpose of what it hears. */

export const QUICK_SALE_TRANSCRIPT = 'quickSale.transcript'
export const AI_CHAT_MESSAGE = 'aiChat.message'
export const PURCHASE_AGENT_TRANSCRIPT = 'purchaseAgent.transcript'
export const PRODUCT_LIST_SEARCH = 'productList.search'
export const QUANTITY_INTEGER = 'quantity.integer'
export const PRICE_DECIMAL = 'price.decimal'
export const PLAIN_TEXT_FIELD = 'plainText.field'
export const PARTNER_SEARCH_FIELD = 'partnerSearch.field'
export const STATEMENT_SEARCH_FIELD = 'statementSearch.field'
export const PRODUCT_CODE_FIELD = 'productCode.field'
export const ATTRIBUTE_SIZE_FIELD = 'attributeSize.field'
export const IPV4_ADDRESS_FIELD = 'ipv4Address.field'
export const ORDER_BILL_SEARCH = 'orderBill.search'
export const DOCUMENT_CENTER_SEARCH = 'documentCenter.search'

export const FORM_VOICE_PURPOSE_IDS = [
  PRODUCT_LIST_SEARCH,
  QUANTITY_INTEGER,
  PRICE_DECIMAL,
  PLAIN_TEXT_FIELD,
  PARTNER_SEARCH_FIELD,
  STATEMENT_SEARCH_FIELD,
  PRODUCT_CODE_FIELD,
  ATTRIBUTE_SIZE_FIELD,
  IPV4_ADDRESS_FIELD,
  ORDER_BILL_SEARCH,
  DOCUMENT_CENTER_SEARCH,
] as const

export type VoicePurposeId =
  | (typeof FORM_VOICE_PURPOSE_IDS)[number]
  | typeof QUICK_SALE_TRANSCRIPT
  | typeof AI_CHAT_MESSAGE
  | typeof PURCHASE_AGENT_TRANSCRIPT

export type VoiceInputKind = 'text' | 'integer' | 'decimal'

/** What the speech recogniser reports when it has heard a sentence to its end. */
export interface AsrEvent {
  readonly text: string
  readonly tokens?: readonly string[] | undefined
  /** When each token began. */
  readonly timestamps?: readonly number[] | undefined
  readonly engine?: string | undefined
}

export interface VoiceAsrInput {
  readonly rawText: string
  readonly tokens?: readonly string[] | undefined
  readonly timestamps?: readonly number[] | undefined
  /** The recogniser's own text, which the user may have changed since. */
  readonly eventText?: string | undefined
  readonly engine?: string | undefined
}

export interface VoiceNormalizeResult {
  readonly primary: string
  readonly candidates: readonly { readonly text: string; readonly kind: 'primary' }[]
  /** For diagnostics. */
  readonly appliedSteps: readonly string[]
}

export type VoicePurposeHandler = (input: VoiceAsrInput) => VoiceNormalizeResult
