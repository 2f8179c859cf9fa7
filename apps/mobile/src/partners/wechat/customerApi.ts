/*
 * Reads, withdraws or reopens a customer's mini-program binding. All three use one address and
 * differ only in the HTTP method, and each answer goes through the same parser.
 */
import {
  type CustomerWechatBinding,
  ENDPOINTS,
  parseCustomerWechatBinding,
} from '@corvane/shared/records'
import { apiClient, type RestRequest, requestJson } from '../../services/network/restClient'

/** Each answers with the customer's binding as it is then. */
export const weChatMpCustomerApiClient = {
  getBindQr: (customerId: string) => ask(customerId, 'GET'),
  revokeBinding: (customerId: string) => ask(customerId, 'DELETE'),
  reopenBinding: (customerId: string) => ask(customerId, 'POST'),
}

async function ask(
  customerId: string,
  method: RestRequest['method'],
): Promise<CustomerWechatBinding> {
  // The id is encoded so that a slash or question mark in it can't change the path.
  const url = `${ENDPOINTS.system.wechatMpCustomers}/${encodeURIComponent(customerId)}/binding`
  return parseCustomerWechatBinding(await requestJson(apiClient, { url, method }))
}
