/** The tables of the first version of the database. An asterisk marks the columns with an index. Never to be changed. */
export const FIRST_TABLES = `
brands: tenant_id* name pinyin sort_order created_at is_deleted last_modified*
colors: tenant_id* name hex_code sort_order created_at is_deleted last_modified*
customer_tags: tenant_id* name color description sort_order created_at is_deleted last_modified*
customers: tenant_id* name pinyin phone* mobile email address gender birthday member_level_id
  member_no tags credit_limit over_credit_action remark created_at created_by is_deleted
  last_modified*
drafts: type* bill_no* data reason server_version conflict_status* conflict_table*
  header_record_id* source_record_ids snapshot_status* created_at updated_at
expenses: tenant_id* shop_id* bill_no* expense_date expense_type amount payment_method payee
  description created_at last_modified* is_deleted
inventory_check_details: tenant_id* shop_id* check_id* bill_no* line_business_id* sequence*
  event_type is_latest* event_id* prev_event_id* sku_business_id* product_business_id*
  product_code sku color_name size_name book_quantity actual_quantity cost_price remark
  sort_order* created_at last_modified* is_deleted
inventory_checks: tenant_id* shop_id* bill_no* sequence* event_type is_latest* event_id*
  prev_event_id* check_date* status* total_quantity diff_quantity diff_amount operated_by
  created_by remark created_at last_modified* completed_at completed_by cancelled_at cancelled_by
  cancelled_reason is_deleted
inventory_transfer_details: tenant_id* shop_id* transfer_id* bill_no* line_business_id* sequence*
  event_type is_latest* event_id* prev_event_id* sku_business_id* product_business_id*
  product_code sku color_name size_name quantity unit_cost_snapshot remark sort_order* created_at
  last_modified* is_deleted
inventory_transfers: tenant_id* shop_id* bill_no* sequence* event_type is_latest* event_id*
  prev_event_id* bill_date* source_shop_id* target_shop_id* status* total_quantity total_lines
  remark operated_by created_by cancelled_at cancelled_by cancelled_reason created_at
  last_modified* is_deleted
member_levels: tenant_id* name discount min_amount points_rate sort_order created_at is_deleted
  last_modified*
operation_logs: tenant_id* user_id* operation_type* module action resource_type* resource_id*
  changes operated_at created_at last_modified* is_deleted
partner_ar_flows: tenant_id* shop_id* partner_type partner_id* flow_type amount reference_type
  reference_no remark operated_by occurred_at operated_at created_at last_modified* is_deleted
partner_wallet_flows: tenant_id* shop_id* partner_type partner_id* flow_type amount deposit_amount
  credit_amount reference_type reference_no remark operated_by occurred_at operated_at created_at
  last_modified* is_deleted
payments: tenant_id* shop_id* bill_no* supplier_id* supplier_name payment_date amount
  payment_method reference_type reference_no remark created_by created_at last_modified*
  is_deleted
print_templates: tenant_id* name template_type content paper_size is_default created_at is_deleted
  last_modified*
product_categories: tenant_id* name parent_id sort_order created_at is_deleted last_modified*
product_skus: tenant_id* product_id* business_id* product_business_id* sku* sequence* event_type
  is_latest* event_id* prev_event_id* color_id* size_id* barcode cost_price retail_price
  created_at last_modified* adjusted_by adjusted_reason effective_at origin_bill_no is_deleted
product_suppliers: tenant_id* business_id* product_business_id* supplier_id* sequence* event_type
  is_latest* event_id* prev_event_id* supplier_product_code supplier_price is_default created_at
  last_modified* is_deleted
products: tenant_id* business_id* code* sequence* event_type is_latest* event_id* prev_event_id*
  pinyin category_id brand_id barcode cost_price retail_price price1 price2 price3 images
  description status spec_mode created_at last_modified* created_by adjusted_by adjusted_reason
  effective_at origin_bill_no is_deleted unit_id
purchase_order_details: tenant_id* shop_id* order_id* bill_no* line_business_id* sequence*
  event_type is_latest* event_id* prev_event_id* sku_business_id* product_business_id*
  product_code sku color_name size_name barcode quantity unit_price amount remark sort_order*
  created_at last_modified* is_deleted
purchase_orders: tenant_id* shop_id* bill_no* sequence* event_type is_latest* event_id*
  prev_event_id* supplier_id* supplier_name bill_date* status* total_quantity total_amount
  paid_amount discount_amount final_amount remark created_at last_modified* operated_by created_by
  cancelled_at cancelled_by cancelled_reason original_order_id is_deleted
purchase_return_details: tenant_id* shop_id* return_id* bill_no* line_business_id* sequence*
  event_type is_latest* event_id* prev_event_id* original_detail_id sku_business_id* sku
  product_business_id* product_code color_name size_name quantity unit_price unit_cost_snapshot
  amount reason sort_order* created_at last_modified* is_deleted
purchase_returns: tenant_id* shop_id* bill_no* sequence* event_type is_latest* event_id*
  prev_event_id* original_order_id supplier_id* supplier_name bill_date* status* total_quantity
  total_amount remark created_at last_modified* operated_by created_by cancelled_at cancelled_by
  cancelled_reason is_deleted
receipts: tenant_id* shop_id* bill_no* customer_id customer_name receipt_date amount
  payment_method reference_type reference_no remark created_by created_at last_modified*
  is_deleted
roles: tenant_id* code name description permissions is_system created_at is_deleted last_modified*
sales_exchange_out_details: tenant_id* shop_id* exchange_id* bill_no* line_business_id* sequence*
  event_type is_latest* event_id* prev_event_id* sku_business_id* product_business_id*
  product_code sku color_name size_name quantity unit_price amount unit_cost_snapshot sort_order*
  created_at last_modified* is_deleted
sales_exchange_return_details: tenant_id* shop_id* exchange_id* bill_no* line_business_id*
  sequence* event_type is_latest* event_id* prev_event_id* sku_business_id* product_business_id*
  product_code sku color_name size_name quantity unit_price amount unit_cost_snapshot reason
  original_detail_id sort_order* created_at last_modified* is_deleted
sales_exchanges: tenant_id* shop_id* bill_no* sequence* event_type is_latest* event_id*
  prev_event_id* bill_date* customer_id customer_name return_total_amount out_total_amount
  net_amount discount_amount total_quantity paid_amount original_order_id status* remark
  created_at last_modified* is_deleted operated_by created_by cancelled_at cancelled_by
  cancelled_reason
sales_order_details: tenant_id* shop_id* order_id* bill_no* line_business_id* sequence* event_type
  is_latest* event_id* prev_event_id* sku_business_id* product_business_id* product_code sku
  color_name size_name quantity unit_price amount final_amount unit_cost_snapshot sort_order*
  created_at last_modified* is_deleted
sales_orders: tenant_id* shop_id* bill_no* sequence* event_type is_latest* event_id*
  prev_event_id* customer_id customer_name bill_date* status* total_amount total_quantity
  discount_amount final_amount paid_amount payment_type payment_method remark created_at
  last_modified* operated_by created_by cancelled_at cancelled_by cancelled_reason
  original_order_id is_deleted
sessions: tenant_id* user_id* token* device_id device_type ip_address user_agent expires_at
  last_active_at is_revoked created_at
shops: tenant_id* code name phone mobile address is_default is_headquarters status created_at
  created_by is_deleted last_modified*
sizes: tenant_id* name sort_order created_at is_deleted last_modified*
stock_alerts: tenant_id* shop_id* sku_id* alert_type current_quantity deficit status handled_by
  handled_at solution created_at last_modified* is_deleted
stock_movements: tenant_id* shop_id* sku_business_id* sku quantity type reference_type
  reference_no unit_cost unit_price remark operated_by occurred_at* operated_at created_at
  last_modified* is_deleted
suppliers: tenant_id* name pinyin contact phone* mobile email address bank_name bank_account
  remark created_at created_by is_deleted last_modified*
tenants: name status voice_input_enabled is_deleted last_modified*
units: is_deleted
user_shops: tenant_id* user_id* shop_id* role_id* is_default created_at created_by last_modified*
  is_deleted
users: tenant_id* name status is_deleted last_modified*
warehouse_locations: tenant_id* shop_id* name* type parent_id sort_order is_default status remark
  created_at last_modified* is_deleted
`
