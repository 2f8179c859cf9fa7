/** The requests that customers send to the shop, as the server keeps them. */

import {
  type CustomerOrderRequestDetail,
  type CustomerOrderRequestListItem,
  customerOrderRequestDetailResponseSchema,
  customerOrderRequestListResponseSchema,
  ENDPOINTS,
  REQUEST_HEADERS,
} from '@corvane/shared/records'
import { getDeviceId } from '../../../services/config/deviceId'
import { apiClient, type RestRequest, requestJson } from '../../../services/network/restClient'

const { root } = ENDPOINTS.customerOrders

export async function fetchCustomerRequests(): Promise<readonly CustomerOrderRequestListItem[]> {
  const answer = await requestJson(apiClient, { url: root, params: { status: 'submitted' } })
  return customerOrderRequestListResponseSchema.parse(answer).data.list
}

/** For half an hour nobody else can take it; claiming it again starts the time anew. */
export async function claimCustomerRequest(requestId: string): Promise<CustomerOrderRequestDetail> {
  const answer = await post(requestId, 'claim', { deviceId: await getDeviceId() })
  return customerOrderRequestDetailResponseSchema.parse(answer).data
}

export async function releaseCustomerRequest(requestId: string): Promise<void> {
  await post(requestId, 'release', { deviceId: await getDeviceId() })
}

export interface RequestSale {
  readonly billNo: string
  /** The user may have switched to another one since. */
  readonly shopId: string
}

/** Without a sale, the shop has set it aside. */
export async function completeCustomerRequest(
  requestId: string,
  sale?: RequestSale,
): Promise<void> {
  const headers = sale && { [REQUEST_HEADERS.shopId]: sale.shopId }
  await post(requestId, 'complete', { salesOrderBillNo: sale?.billNo }, headers)
}

function post(
  requestId: string,
  step: string,
  body: object,
  headers?: RestRequest['headers'],
): Promise<unknown> {
  const url = `${root}/${requestId}/${step}`
  return requestJson(apiClient, { url, method: 'POST', body, headers })
}
