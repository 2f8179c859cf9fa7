import { afterEach, beforeEach, expect, it, vi } from 'vitest'

const device = vi.hoisted(() => ({
  build: {},
  registerApp: vi.fn(async (): Promise<boolean | undefined> => true),
  isWXAppInstalled: async () => true,
  shareMiniProgram: vi.fn(async () => {}),
  openCustomerService: vi.fn(async () => {}),
  openLink: vi.fn(async () => true),
}))

vi.mock('../../platform/runtimeConfigModule', async () => {
  const { hostValues } = await import('../testDevice')
  return { prepareHostValues: () => {}, readHostValues: () => ({ ...hostValues, ...device.build }) }
})
vi.mock('../../platform/openLink', () => ({ openLink: device.openLink }))
vi.mock('../../platform/weChatModule', () => ({
  getWeChatModule: () => device,
  getWeChatCustomerModule: () => device,
}))

const customerServiceKfUrl = 'https://work.example/kf'

beforeEach(() => {
  // The application registers once in a run: each test is one.
  vi.resetModules()
  vi.clearAllMocks()
})

afterEach(() => vi.unstubAllEnvs())

async function start(os: string, build: object) {
  vi.stubEnv('EXPO_OS', os)
  device.build = { customerServiceKfUrl, ...build }
  const [app, chat, cards] = await Promise.all([
    import('./weChatApp'),
    import('./customerService'),
    import('./shareMiniProgramCard'),
  ])
  return { ...app, ...chat, ...cards }
}

it.each([
  ['android', {}, 'link'],
  ['android', { wechatUseNativeSdk: true }, 'WeChat'],
  ['ios', {}, 'WeChat'],
  ['ios', { wechatUseNativeSdk: false }, 'link'],
])('on %s with %j the chat opens by %s', async (os, build, way) => {
  const { openCustomerServiceKfUrl } = await start(os, build)
  await openCustomerServiceKfUrl()
  expect(device.openLink).toHaveBeenCalledTimes(way === 'link' ? 1 : 0)
  expect(device.openCustomerService).toHaveBeenCalledTimes(way === 'link' ? 0 : 1)
})

it('a refused registration is not repeated, and the chat opens all the same', async () => {
  device.registerApp.mockResolvedValueOnce(undefined)
  const service = await start('android', { wechatUseNativeSdk: true })
  await expect(service.registerWeChatAppOnce()).rejects.toThrow('WeChat registerApp failed')
  await service.openCustomerServiceKfUrl()
  expect(device.registerApp).toHaveBeenCalledOnce()
  expect(device.openLink).toHaveBeenCalledWith(customerServiceKfUrl)
})

it('a card names the mini-program of the build, and where there is none the user is told', async () => {
  const card = { path: 'pages/order/detail?ticket=1', title: '总店 · 销售单' }
  const phone = await start('ios', { wechatMiniProgramUserName: 'gh_1' })
  await phone.shareMiniProgramCard(card)
  const sent = expect.objectContaining({ ...card, userName: 'gh_1' })
  expect(device.shareMiniProgram).toHaveBeenCalledWith(sent)
  vi.resetModules()
  const browser = await start('web', { wechatMiniProgramUserName: 'gh_1' })
  await expect(browser.shareMiniProgramCard(card)).rejects.toThrow('手机上的微信')
})
