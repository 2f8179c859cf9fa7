/** The chat with our customer service, inside WeChat where that is possible. */

import { createLogger } from '../../log/logger'
import { openLink } from '../../platform/openLink'
import { readHostValues } from '../../platform/runtimeConfigModule'
import { getWeChatCustomerModule, getWeChatModule } from '../../platform/weChatModule'
import { getRuntimeEnvironment } from '../config/runtimeConfig'
import {
  type DevicePlatform,
  isWeChatRegisterAppSuccess,
  resolveWeChatAppId,
  usesNativeSdk,
  type WeChatBuild,
  weChatBuildSchema,
} from './rules'

type WeChat = NonNullable<ReturnType<typeof getWeChatModule>>

const logger = createLogger('wechatCustomerService')
let registration: Promise<void> | undefined

/** To be awaited before anything is shared to WeChat. It takes an application once in a run, so a refusal stays. */
export async function registerWeChatAppOnce(): Promise<void> {
  const build = readBuild()
  const weChat = findWeChat(build)
  if (!weChat) return logger.info('skip registerApp: no native SDK in use')
  registration ??= register(weChat, build)
  try {
    await registration
  } catch (error) {
    logger.warn('WeChat.registerApp failed', error)
    throw new Error('WeChat registerApp failed', { cause: error })
  }
}

export async function openCustomerServiceKfUrl(): Promise<void> {
  const build = readBuild()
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

async function register(weChat: WeChat, build: WeChatBuild): Promise<void> {
  const appId = resolveWeChatAppId(build, getRuntimeEnvironment())
  const result = await weChat.registerApp(appId, build.wechatUniversalLink)
  logger.info('WeChat.registerApp result', { result, appId })
  if (!isWeChatRegisterAppSuccess(devicePlatform(), result)) {
    throw new Error('WeChat registerApp returned false')
  }
}

function findWeChat(build: WeChatBuild): WeChat | undefined {
  return usesNativeSdk(devicePlatform(), build.wechatUseNativeSdk) ? getWeChatModule() : undefined
}

function readBuild(): WeChatBuild {
  return weChatBuildSchema.parse(readHostValues() ?? {})
}

function devicePlatform(): DevicePlatform {
  const os = process.env.EXPO_OS
  return os === 'ios' || os === 'android' ? os : 'web'
}
