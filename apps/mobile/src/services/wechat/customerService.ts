/** The chat with our customer service, inside WeChat where that is possible. */

import { createLogger } from '../../log/logger'
import { openLink } from '../../platform/openLink'
import { getWeChatCustomerModule } from '../../platform/weChatModule'
import type { WeChatBuild } from './rules'
import { findWeChat, readWeChatBuild, registerWeChatAppOnce } from './weChatApp'

const logger = createLogger('wechatCustomerService')

export async function openCustomerServiceKfUrl(): Promise<void> {
  const build = readWeChatBuild()
  if (await openInWeChat(build)) return
  if (!(await openLink(build.customerServiceKfUrl))) throw new Error('客服暂时无法打开')
}

async function openInWeChat(build: WeChatBuild): Promise<boolean> {
  const weChat = findWeChat(build)
  const customerService = getWeChatCustomerModule()
  if (!weChat || !customerService) return false
  try {
    await registerWeChatAppOnce()
    if (!(await weChat.isWXAppInstalled())) return false
    await customerService.openCustomerService(build.wechatCorpId, build.customerServiceKfUrl)
    return true
  } catch (error) {
    logger.warn('WeChat customer service failed, falling back to URL', error)
    return false
  }
}
