/** WeChat on this device, where the application may talk to it. */

import { createLogger } from '../../log/logger'
import { readHostValues } from '../../platform/runtimeConfigModule'
import { getWeChatModule } from '../../platform/weChatModule'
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

const logger = createLogger('WeChat')
let registration: Promise<void> | undefined

/** To be awaited before anything is shared to WeChat. It takes an application once in a run, so a refusal stays. */
export async function registerWeChatAppOnce(): Promise<void> {
  const build = readWeChatBuild()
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

export function findWeChat(build: WeChatBuild): WeChat | undefined {
  return usesNativeSdk(devicePlatform(), build.wechatUseNativeSdk) ? getWeChatModule() : undefined
}

export function readWeChatBuild(): WeChatBuild {
  return weChatBuildSchema.parse(readHostValues() ?? {})
}

async function register(weChat: WeChat, build: WeChatBuild): Promise<void> {
  const appId = resolveWeChatAppId(build, getRuntimeEnvironment())
  const result = await weChat.registerApp(appId, build.wechatUniversalLink)
  logger.info('WeChat.registerApp result', { result, appId })
  if (!isWeChatRegisterAppSuccess(devicePlatform(), result)) {
    throw new Error('WeChat registerApp returned false')
  }
}

function devicePlatform(): DevicePlatform {
  const os = process.env.EXPO_OS
  return os === 'ios' || os === 'android' ? os : 'web'
}
