/** What went wrong, in words that help the user on. Codes may name what they are about behind a colon. */

import { SCREEN_AGENT_INTERRUPTED_ERROR, SCREEN_AGENT_INVALID_PLAN_ERROR } from '@corvane/shared/ai'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { ERROR_MESSAGES } from '@corvane/shared/records'
import { ownValue } from '@corvane/shared/sync'
import { inShopWords } from '../../services/settings/specAxisLabels'

/**
 * What is told for a code that TEXTS doesn't hold: the user still reads a sentence, and not the
 * code.
 */
const TRY_OTHER_WORDS = '没能完成，请换个说法，或手动操作'
/**
 * Shared by the codes for a plan that no longer fits the screen: stale snapshots, unknown targets
 * and commits that failed.
 */
const SCREEN_CHANGED = '页面内容已变化，请再说一次'
/**
 * For a line ref that points to no line any more. A product that simply isn't in the list has
 * line_not_found instead.
 */
const LINE_GONE = '这一行商品已不在列表中，请再说一次'
/**
 * For a product that had been chosen already, unlike product_not_found, where the search itself
 * gave nothing.
 */
const PRODUCT_GONE = '所选商品已变化，请再说一次'
const NOT_A_PRICE = '价格不正确，请重新说'
const NOT_A_QUANTITY = '数量不正确，请重新说'
const NO_PACK = '这款商品没有设置每包件数，请按件说'
/**
 * The names of the codes point the other way: single_required leads here because the product is
 * split into colours and sizes, and matrix_required leads to NOT_SPLIT because it isn't.
 */
const NEEDS_SPEC = '这款商品分颜色尺码，请说明是哪个规格'
const NOT_SPLIT = '这款商品不分颜色尺码'
/**
 * One text whether a spec is missing, ambiguous or stale, since the user's next move is the same:
 * to say it in other words.
 */
const CELL_UNKNOWN = '没有找到所说的规格，请换个说法'
const UNCLEAR_MODEL_ANSWER = '没听懂，请换个说法'

/**
 * Keyed by what stands before the first colon of an error. A constant used as a value serves
 * several codes, so changing its words changes the message of each of them. A code that is left
 * out here is no error, but its user reads only TRY_OTHER_WORDS. The texts pass through
 * inShopWords before they are shown, so none of them is final as it stands here.
 */
const TEXTS: Readonly<Record<string, string>> = {
  unsupported_action: UNCLEAR_MODEL_ANSWER,
  [SCREEN_AGENT_INVALID_PLAN_ERROR]: UNCLEAR_MODEL_ANSWER,
  empty_steps: UNCLEAR_MODEL_ANSWER,
  invalid_step: UNCLEAR_MODEL_ANSWER,
  invalid_params: UNCLEAR_MODEL_ANSWER,
  request_failed: '语音助手暂时连不上，请稍后再试',
  protocol_outdated: ERROR_MESSAGES.SCREEN_AGENT_PROTOCOL_OUTDATED,
  stream_interrupted: '语音助手的回答中断了，请再说一次',
  snapshot_unavailable: '页面还没有准备好，请稍后再说',
  [SCREEN_AGENT_INTERRUPTED_ERROR]: '已取消',

  document_changed: '单据已经换了，刚才说的没有执行',
  stale_snapshot: SCREEN_CHANGED,
  unknown_target_ref: SCREEN_CHANGED,
  unknown_tap_target: SCREEN_CHANGED,
  unknown_setValue_target: SCREEN_CHANGED,
  disabled_target_ref: '这个操作现在不可用',
  operation_not_allowed: '这里不能这样操作',
  unknown_invoke: '这个页面不支持这项操作',
  voice_submission_unavailable: '请您自己点保存',
  inventory_permission_required: '您没有查看库存的权限',
  price_permission_required: '您没有查看进价的权限',

  stale_lineRef: LINE_GONE,
  stale_collection_line_ref: LINE_GONE,
  invalid_line_ref: LINE_GONE,
  no_eligible_line: '列表中没有这款商品',
  line_not_found: '列表中没有这款商品',
  price_change_target_stale: LINE_GONE,
  product_line_commit_failed: SCREEN_CHANGED,
  price_change_commit_failed: SCREEN_CHANGED,
  empty_collection: '列表中还没有商品',
  price_change_no_lines: '列表中还没有商品',
  invalid_collection_ref: '请说明是哪个列表',

  product_not_found: '没有找到这款商品',
  product_identity_required: '请说出款号或商品名',
  sales_product_candidate_stale: PRODUCT_GONE,
  resolved_product_not_found: PRODUCT_GONE,
  product_not_added: '商品没能加入列表，请手动添加',
  duplicate_product_code: '款号已存在，请直接添加',
  add_product_no_create_permission: '没有找到这款商品，您也没有新建商品的权限',
  product_off_sale: '已下架，不能销售',
  slip_product_not_found: '没有找到这款商品，请换个说法，或从库存选同款',
  slip_row_has_several_prices: '这一行有几种价格，请分规格说，或手动修改',
  purchase_supplier_required: '请先选择供应商',
  purchase_price_no_permission: '您没有查看进价的权限，请不要说价格',
  attach_line_draft: '这款新商品请在它的编辑页中修改',
  catalog_fields_require_new_product: '已有商品的档案价和期初库存请到商品页修改',
  product_fields_unavailable: '商品资料请到商品页修改',
  pack_units_disabled: '店里没有开启包装换算',
  duplicate_value: '这款商品已经有这个规格',
  value_not_found: CELL_UNKNOWN,
  color_not_found: CELL_UNKNOWN,
  missing_sizeName: '请说明是哪个尺码',
  no_color_on_line: NOT_SPLIT,
  locked_value: '已建档的颜色尺码请到商品页修改',
  opening_stock_unavailable: '只有销售单上的新商品可以填期初库存',
  opening_stock_requires_single: NEEDS_SPEC,
  opening_stock_requires_matrix: NOT_SPLIT,
  opening_stock_cell_unresolved: CELL_UNKNOWN,
  draft_opening_stock_unavailable: '进货数量请在进货单上填',
  draft_forbids_quantityPlan: '数量请在单据上填',
  draft_category_unresolved: '没有这个分类',
  draft_price_role_unavailable: '这里不能修改这种价格',
  pack_configuration_requires_new_product: '已有商品的包装请到商品页修改',
  single_spec_registration_unavailable: '这款商品不能登记颜色尺码',

  invalid_day: '日期不正确，请说“昨天”或“12月20日”',
  invalid_value: '填写的内容不正确，请重新说',
  invalid_quantity: NOT_A_QUANTITY,
  invalid_opening_stock: NOT_A_QUANTITY,
  invalid_base_quantity: NOT_A_QUANTITY,
  invalid_price: NOT_A_PRICE,
  invalid_price_change: NOT_A_PRICE,
  price_below_zero: '价格不能低于 0',
  price_change_below_zero: '价格不能低于 0',
  price_change_invalid_result: NOT_A_PRICE,
  price_change_missing_base: '商品还没有价格，请直接说价格是多少',
  price_base_missing: '商品还没有价格，请直接说价格是多少',
  price_base_pending: '上次成交价还没有读到，请稍后再试',
  price_cell_requires_matrix: NOT_SPLIT,
  invalid_cell_price: NOT_A_PRICE,
  conflicting_cell_prices: '同一个规格说了两个价格，请重新说',
  markup_requires_retail: '只有售价可以按加价计算',
  stale_pricing_config: '加价设置刚刚改过，请再说一次',
  markup_cost_missing: '商品没有进价，无法按加价计算售价',
  price_role_unavailable: '这里不能修改这种价格',
  price_change_pack_ratio_missing: NO_PACK,
  pack_ratio_missing: NO_PACK,
  needs_spec_selection: NEEDS_SPEC,
  matrix_required: NOT_SPLIT,
  single_required: NEEDS_SPEC,
  ambiguous_spec: CELL_UNKNOWN,
  cell_not_found: CELL_UNKNOWN,
  cell_ambiguous: CELL_UNKNOWN,
  price_cell_unresolved: CELL_UNKNOWN,
  stale_cell: CELL_UNKNOWN,
  invalid_book_quantity: '账面数量不正确，没有恢复',
  invalid_or_stale_restore: SCREEN_CHANGED,
  attribute_prepare_failed: '新的颜色或尺码没有建成，请重试',
  skip_attribute_unavailable: '颜色和尺码还没有读到，请稍后再试',

  transfer_permission_required: '您没有调拨的权限',
  transfer_shop_not_found: '没有找到这个门店',
  transfer_shop_candidate_stale: '所选门店已变化，请再说一次',
  transfer_stock_unknown: '调出店没有可填写的库存',

  customer_locked: '这张单的客户不能更换',
  customer_create_no_permission: '您没有新建客户的权限',
  sales_customer_candidate_stale: '所选客户已变化，请再说一次',
  return_supplier_required: '请先选择供应商，再添加退货商品',
  supplier_locked: '这张单的供应商不能更换',
  supplier_not_found: '没有找到这个供应商',
  supplier_candidate_stale: '所选供应商已变化，请再说一次',
}

/** Behind these stands the item number that is meant. */
const NAMING_A_PRODUCT: readonly string[] = [
  'product_not_found',
  'product_off_sale',
  'duplicate_product_code',
  'stale_cell',
  'invalid_book_quantity',
]

/**
 * Looks up the code and puts the detail in front where it names a product. If the display format
 * leaves 'A12' as it is, 'product_not_found:A12' becomes 'A12：没有找到这款商品', and 'product_not_found'
 * alone gives the text without a prefix.
 */
export function formatScreenAgentError(error: string): string {
  // What the rules of documents refuse is in words for the user already.
  if (/^\p{Script=Han}/u.test(error)) return error
  // The details are joined again with the colon that split them, so one that holds colons stays
  // whole: 'stale_cell:A:B' gives the code 'stale_cell' and the detail 'A:B'.
  const [code = '', ...details] = error.split(':')
  const known = ownValue(TEXTS, code)
  // The details of an unknown code are dropped with it, as nothing tells whether they are fit to
  // be read.
  if (!known) return TRY_OTHER_WORDS
  const text = inShopWords(known)
  // A colour can't be made up for reasons that the user has to know.
  if (code === 'attribute_prepare_failed' && details[0]) return details.join(':')
  const detail = formatIdentifierCodeForDisplay(details.join(':'))
  // Other codes keep their detail to themselves: 'invalid_price:x' tells only that the price is
  // wrong. To show the detail of a code, add it to NAMING_A_PRODUCT.
  return detail && NAMING_A_PRODUCT.includes(code) ? `${detail}：${text}` : text
}
