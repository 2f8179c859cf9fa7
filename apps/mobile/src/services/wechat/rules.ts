/** When the application talks to WeChat itself, and as whom. */

import type { AppEnv } from '@corvane/shared/records'
import { z } from 'zod'

export type DevicePlatform = 'ios' | 'android' | 'web'

const text = z.string().default('')

/** What the build says; the native host hands it over. */
export const weChatBuildSchema = z.object({
  wechatUseNativeSdk: z.boolean().optional().catch(undefined),
  wechatAppIdProduction: text,
  wechatAppIdTester: text,
  wechatUniversalLink: text,
  wechatCorpId: text,
  customerServiceKfUrl: text,
  /** Of the mini-program in which customers see their orders. */
  wechatMiniProgramUserName: text,
})

export type WeChatBuild = z.infer<typeof weChatBuildSchema>

export function resolveWeChatAppId(build: WeChatBuild, environment: AppEnv): string {
  return environment === 'production' ? build.wechatAppIdProduction : build.wechatAppIdTester
}

/** iOS builds talk to it unless they say no, all others only when they say yes. */
export function usesNativeSdk(platform: DevicePlatform, isWanted: boolean | undefined): boolean {
  return platform === 'ios' ? isWanted !== false : isWanted === true
}

export function isWeChatRegisterAppSuccess(
  platform: DevicePlatform,
  result: boolean | undefined,
): boolean {
  return result ?? platform === 'ios'
}

/** Testers see the trial version of the mini-program. */
export function resolveMiniProgramType(environment: AppEnv): number {
  return environment === 'production' ? 0 : 2
}
