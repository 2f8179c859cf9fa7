/** What no other test runs: the halves of the application that talk to Android, through a shopkeeper's day. */

import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { readSettings } from '../../apps/server/src/settings'
import { withOwnServer } from '../ownServer'
import { startPhone } from './phone'
import { NETWORK_PRINTER } from './reactNative'

const OWNER = '13900001111'
const PASSWORD = 'abcdefg1'

let phone: Awaited<ReturnType<typeof startPhone>>

test('a shop opens on a phone, buys, sells, prints, and loses nothing without a network', async () => {
  await withOwnServer(async ({ start, stop, folder, dataFolder }) => {
    const { url, smsOutboxUrl = '' } = await start()
    const own = { folder: join(folder, 'own'), server: url }
    phone = await startPhone(own)
    await openShop(smsOutboxUrl)
    await beginProduct()
    // Phones with little memory end the application behind their own camera.
    phone.kill()
    phone = await startPhone(own)
    await finishProduct()
    await buy()
    await sellWhatIsPhotographedAndSaid()
    await printReceipt()
    await lookForOtherPrinters()

    phone.setOnline(false)
    await phone.goHome()
    await phone.tap('销售')
    await enterGoods('黑色·M')
    await phone.tap('确认开单')
    await phone.see(/开单成功/)
    phone.kill()

    await stop()
    await start({ versions: readSettings({ CORVANE_ANDROID_MIN_VERSION: '9.0' }).versions })
    phone = await startPhone(own)
    await phone.see(/没上传的单据都在本机/)
    await phone.tap('前往应用商店更新')
    await expect.poll(phone.openedLink).toBe('appmarket://details?id=com.corvane.shop')
    await writeFile(join(dataFolder, 'apk/app-prod-release.apk'), '')
    await phone.tap('前往应用商店更新')
    await expect.poll(phone.openedLink).toBe(`${url}/apk/app-prod-release.apk`)
    phone.kill()

    await stop()
    await start()
    phone = await startPhone(own)
    await phone.see(/数据已同步/)

    // All that another phone shows has come from the server.
    phone = await startPhone({ folder: join(folder, 'other'), server: url })
    await phone.type('用户名', OWNER)
    await phone.type('密码', PASSWORD)
    await phone.tap('登录')
    await phone.see(/¥288 · 今日净销售额 · 3 件/)
    await phone.tap('商品')
    await phone.see(/T100.* · 进 · 4 · 出 · 3 · 存 · 1/)
    await phone.goHome()
    await phone.tap('供应商')
    await phone.see(/华美服饰 · 应付 · ¥140/)
  })
})

async function openShop(smsOutboxUrl: string) {
  await phone.tap('没有账号？注册新店')
  await phone.type('手机号', OWNER)
  await phone.tap('获取验证码')
  await phone.see(/\b\d+s\b/)
  const outbox = await (await fetch(smsOutboxUrl)).text()
  const [, code = ''] = new RegExp(`${OWNER}</td><td><b>(\\d{4})`).exec(outbox) ?? []
  await phone.type('验证码', code)
  await phone.tap('注册')
  await phone.type('新密码', PASSWORD)
  await phone.type('再输入一次', PASSWORD)
  await phone.tap('完成')
}

async function beginProduct() {
  await phone.tap('商品')
  await phone.tap('添加商品')
  await phone.type('款号', 'T100/针织衫')
  await phone.tap('添加图片')
  await phone.answer('拍照')
}

async function finishProduct() {
  await phone.tap('商品')
  await phone.tap('添加商品')
  await phone.type('进价', '60')
  await phone.type('售价', '99')
  await phone.tap('多规格')
  await phone.tap('添加颜色')
  for (const colour of ['黑色', '红色']) await phone.type('新建颜色', colour, 'submit')
  await phone.tap('完成（已选 2）')
  await phone.tap('添加尺码')
  for (const size of ['M', 'L']) await phone.type('新建尺码', size, 'submit')
  await phone.tap('完成（已选 2）')
  await phone.tap('创建商品')
  await phone.see(/商品管理/)
}

async function buy() {
  await phone.goHome()
  await phone.tap('进货')
  await phone.tap('添加供应商')
  await phone.type('供应商名称', '华美服饰')
  await phone.tap('保存')
  await enterGoods('黑色·M', '黑色·M', '黑色·L', '黑色·L')
  await phone.type('实付', '100')
  await phone.tap('确认进货')
  await phone.see(/进货成功/)
}

async function enterGoods(...pieces: readonly string[]) {
  await phone.type('开单选款搜索', 'T100', 'stay')
  await phone.tap(/^T100/)
  for (const piece of pieces) await phone.tap(`增加${piece}·数量`)
}

async function sellWhatIsPhotographedAndSaid() {
  await phone.goHome()
  await phone.tap('设置')
  await phone.tap(/^吊牌拍照/)
  await phone.goHome()
  await phone.tap('销售')
  phone.holdBeforeCamera('华美', '款号：T100', '颜色：黑色', '尺码：M')
  await phone.tap('拍吊牌')
  await phone.answer('继续')
  await phone.tap('拍照')
  await phone.see(/1款 · 1件/)
  // Whoever is asked for the microphone speaks with the next press.
  await phone.say('再来一件L', '销售助手')
  await phone.answer('继续')
  await phone.say('再来一件L', '销售助手')
  await phone.see(/1款 · 2件/)
  await phone.tap('优惠 0')
  await phone.type('优惠金额', '9')
  await phone.tap('确定')
  await phone.tap('确认开单')
  await phone.see(/开单成功 · ¥189/)
}

async function printReceipt() {
  await phone.tap('打印小票')
  await phone.answer('打印机设置')
  await phone.answer('继续')
  await phone.tap('MPT-II')
  await phone.goHome()
  await phone.tap('单据')
  await phone.tap('¥189')
  await phone.tap('打印')
  await phone.answer('知道了')
  expect(phone.bluetooth.receipts).toMatchObject([{ complete: true, errors: [] }])
}

async function lookForOtherPrinters() {
  await phone.goHome()
  await phone.tap('设置')
  await phone.tap('打印机设置')
  await phone.tap('更换打印机')
  await phone.tap('网络')
  await phone.see(new RegExp(NETWORK_PRINTER))
  phone.bluetooth.isOn = false
  await phone.tap('低功耗蓝牙')
  await phone.tap('搜索打印机')
  await phone.answer('继续')
  await phone.see(/请先开启系统蓝牙/)
}
