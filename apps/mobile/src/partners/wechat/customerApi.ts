import { createApiSuccessSchema, ENDPOINTS } from '@corvane/shared/records'
import { z } from 'zod'
import { apiClient, type RestRequest, requestJson } from '../../services/network/restClient'

const bindingSchema = createApiSuccessSchema(
  z.object({
    isFollowing: z.boolean(),
    /** Whether the customer lets the shop know who they are in the mini-program. */
    isAuthorized: z.boolean(),
    authorizedAt: z.iso.datetime().nullable(),
    /** For the QR code that the customer scans; null once they are authorised. */
    inviteUrl: z.url().nullable(),
  }),
)

export type CustomerWechatBinding = z.infer<typeof bindingSchema>['data']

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
  const url = `${ENDPOINTS.system.wechatMpCustomers}/${encodeURIComponent(customerId)}/binding`
  return bindingSchema.parse(await requestJson(apiClient, { url, method })).data
}
