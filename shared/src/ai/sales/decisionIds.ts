// The ids by which the sales resolver and the decision card on the device understand each other.

export const RESOLVE_SALES_ITEMS_TOOL_NAME = 'resolveSalesItems'

/** Option: none of the candidates is right. */
export const AI_DECISION_NO_MATCH_OPTION_ID = '__ai_none_match__'

/** Option: create a new product from the spoken keyword. */
export const AI_DECISION_CREATE_NEW_OPTION_ID = '__ai_create_new__'

export const SALES_CUSTOMER_DECISION_CARD_ID = 'resolver_sales_customer'
export const SALES_PRODUCT_LINES_DECISION_CARD_ID = 'resolver_sales_productLines'
