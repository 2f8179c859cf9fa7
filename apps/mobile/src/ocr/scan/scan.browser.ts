import { expect, test } from '../../../../../tools/browserTest'
import { choosePicture } from '../../app/browserTests/choosePicture'
import { openScreen } from '../../app/browserTests/insidePage'
import { button, enterShop, field, openBusiness } from '../../app/browserTests/signInSteps'
import { stock } from '../../app/browserTests/stockOnServer'
import { drawBarcode, holdBeforeCamera, photographTag, READING_MS } from './pretendCamera'

const SHIRT = '6901234567892'
const SHARED = '6909876543212'
const GONE = '6900000000014'

test('goods that the camera sees go into the sale; a barcode of two products is asked about', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  await stock(
    owner,
    { code: 'A100__短袖', barcode: SHIRT },
    { code: 'B200', barcode: SHARED },
    { code: 'B300', barcode: SHARED },
    { code: 'C400', barcode: GONE, status: 'inactive' },
  )
  await enterShop(page, owner)
  await button(page, '销售').click()

  await holdBeforeCamera(page, SHIRT)
  await button(page, '扫条码').click()
  await expect(page.getByText('1款 · 1件')).toBeVisible()
  await expect(page.getByText('把条码放进框里')).toBeHidden()

  await holdBeforeCamera(page, SHARED)
  await button(page, '扫条码').click()
  await page
    .getByTestId(/^barcode-disambiguation-select/)
    .first()
    .click()
  await expect(page.getByText('2款 · 2件')).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()

  await holdBeforeCamera(page, GONE)
  await button(page, '扫条码').click()
  await expect(page.getByText('C400 已下架，不能销售').first()).toBeVisible()
  await button(page, '关闭').click()
  await expect(page.getByText('2款 · 2件')).toBeVisible()
})

test('a picture fills in the barcode where there is no camera', async ({ page }) => {
  await enterShop(page, await openBusiness(page))
  await openScreen(page, 'ProductCreateEdit')
  await button(page, '更多').click()
  await button(page, '扫条码').click()
  await expect(page.getByText('这里没有可用的相机')).toBeVisible()
  await choosePicture(page, '选择图片', await drawBarcode(SHIRT))
  await expect(field(page, '条码')).toHaveValue(SHIRT)
})

test('the code on a photographed hang tag fills in a product, and finds it when it is sold', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  await stock(owner, { code: 'K1008__卫衣' })
  await owner.ask('PUT', 'system/hangtag-capture-settings', { enabled: true })
  await enterShop(page, owner)
  const tag = await photographTag(['品牌：华美', '款号：K1008', '颜色：藏青', '尺码：170/92A'])
  await openScreen(page, 'ProductCreateEdit')
  await button(page, '拍吊牌填款号').click()
  await choosePicture(page, '选择图片', tag)
  await expect(field(page, '款号')).toHaveValue('K1008', { timeout: READING_MS })

  await openScreen(page, 'Sales')
  await button(page, '拍吊牌').click()
  await choosePicture(page, '选择图片', tag)
  await expect(page.getByText('1款 · 1件')).toBeVisible({ timeout: READING_MS })
})

test('goods that nobody has entered are sold by what their hang tag says', async ({ page }) => {
  const owner = await openBusiness(page)
  await owner.ask('PUT', 'system/hangtag-capture-settings', { enabled: true })
  await enterShop(page, owner)
  await openScreen(page, 'Sales')
  await button(page, '拍吊牌').click()
  await choosePicture(page, '选择图片', await photographTag(['款号：K2044', '颜色：藏青']))
  await button(page, '按吊牌销售').click({ timeout: READING_MS })
  await expect(page.getByText('库存售货')).toBeVisible()
  await page.getByRole('textbox', { name: '单价' }).fill('88')
  await button(page, '确认开单').click()
  await expect(page.getByRole('dialog')).toContainText(/开单成功.*¥88/)
})

test('a tag that is read after its sale was written is no part of the next one', async ({
  page,
}) => {
  const owner = await openBusiness(page)
  await stock(owner, { code: 'K1008' }, { code: 'A100' })
  await owner.ask('PUT', 'system/hangtag-capture-settings', { enabled: true })
  await enterShop(page, owner)
  await openScreen(page, 'Sales')
  await page.getByPlaceholder('输入款号搜索...').fill('A100')
  await page.keyboard.press('Enter')
  await expect(page.getByText('1款 · 1件')).toBeVisible()

  let letRead = () => {}
  const mayRead = new Promise<void>((resolve) => {
    letRead = resolve
  })
  await page.route(/finder\.onnx/, async (route) => {
    await mayRead
    await route.continue()
  })
  await button(page, '拍吊牌').click()
  await choosePicture(page, '选择图片', await photographTag(['款号：K1008', '颜色：藏青']))
  await button(page, '确认开单').click()
  await button(page, '不等了，直接提交').click()
  await expect(page.getByText('开单成功')).toBeVisible()
  letRead()
  await expect(page.getByText(/K1008 识别完时/)).toBeVisible({ timeout: READING_MS })
  await page.getByRole('alertdialog').getByRole('button').click()
  await button(page, '再来一单').click()
  await expect(page.getByText('还没有商品')).toBeVisible()

  // Which goods are meant is a question that nobody is there to answer.
  await button(page, '拍吊牌').click()
  await choosePicture(page, '选择图片', await photographTag(['款号：K100', '颜色：藏青']))
  await button(page, '返回').click()
  await expect(page.getByText(/K100 识别完时/)).toBeVisible({ timeout: READING_MS })
})
