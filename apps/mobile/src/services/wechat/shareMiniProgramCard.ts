/** Sends a page of the customers' mini-program to somebody in WeChat. */

import { getRuntimeEnvironment } from '../config/runtimeConfig'
import { resolveMiniProgramType } from './rules'
import { findWeChat, readWeChatBuild, registerWeChatAppOnce } from './weChatApp'

export interface MiniProgramCard {
  /** The page, with what it opens. */
  readonly path: string
  readonly title: string
}

/** Their messages are for the user. */
export class WeChatShareUnavailableError extends Error {
  override name = 'WeChatShareUnavailableError'
}

export class WeChatShareTimeoutError extends Error {
  override name = 'WeChatShareTimeoutError'
}

/** WeChat doesn't always tell that the user has come back without sharing. */
const LONGEST_SHARING_MS = 60_000

/** To be asked before anything is prepared for a card that nobody can send. */
export async function assertWeChatCanShare(): Promise<void> {
  const build = readWeChatBuild()
  const weChat = findWeChat(build)
  if (weChat && build.wechatMiniProgramUserName && (await weChat.isWXAppInstalled())) return
  throw new WeChatShareUnavailableError(
    '电子小票要用手机上的微信发送。这里可以用「分享」发送小票图片。',
  )
}

export async function shareMiniProgramCard(card: MiniProgramCard): Promise<void> {
  await assertWeChatCanShare()
  await registerWeChatAppOnce()
  const build = readWeChatBuild()
  const sharing = findWeChat(build)?.shareMiniProgram({
    ...card,
    userName: build.wechatMiniProgramUserName,
    miniProgramType: resolveMiniProgramType(getRuntimeEnvironment()),
  })
  await Promise.race([sharing, failLater()])
}

async function failLater(): Promise<never> {
  await new Promise((resolve) => setTimeout(resolve, LONGEST_SHARING_MS))
  throw new WeChatShareTimeoutError('微信没有回应，请确认客户是否已收到小票')
}
