import { requireOptionalNativeModule } from 'expo'

interface WeChatModule {
  /** Undefined on iOS, where it means success. */
  readonly registerApp: (appId: string, universalLink: string) => Promise<boolean | undefined>
  readonly isWXAppInstalled: () => Promise<boolean>
  /** Ends when the user has come back. */
  readonly shareMiniProgram: (card: {
    readonly userName: string
    readonly path: string
    readonly title: string
    /** 0 is the released version, 2 the one on trial. */
    readonly miniProgramType: number
  }) => Promise<void>
}

interface WeChatCustomerModule {
  readonly openCustomerService: (corporationId: string, chatLink: string) => Promise<void>
}

/** Undefined in a browser, and in hosts that were built without them. */
export const getWeChatModule = () =>
  requireOptionalNativeModule<WeChatModule>('CorvaneWeChat') ?? undefined

export const getWeChatCustomerModule = () =>
  requireOptionalNativeModule<WeChatCustomerModule>('CorvaneWeChatCustomer') ?? undefined
