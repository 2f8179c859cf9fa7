import { COMPUTER, expect, PHONE, test } from '../../../../../tools/browserTest'
import { keepDatabaseBusy, readRunLog } from '../browserTests/insidePage'
import { enterShop, openBusiness } from '../browserTests/signInSteps'

test('a second tab is told that the first has the data, and takes over once it is closed', async ({
  page,
  context,
}) => {
  await expect(page.getByText('密码登录')).toBeVisible()
  const second = await context.newPage()
  await second.goto('/')
  await expect(second.getByText('另一个标签页正在使用数据')).toBeVisible()
  await page.close()
  await second.getByRole('button', { name: '重试' }).click()
  await expect(second.getByText('密码登录')).toBeVisible()
})

test('a page that is reloaded while it works with its data opens again', async ({ page }) => {
  await expect(page.getByText('密码登录')).toBeVisible()
  await keepDatabaseBusy(page)
  // Safari has it only since version 26.
  await page.addInitScript('delete FileSystemFileHandle.prototype.createWritable')
  await page.reload()
  await expect(page.getByText('密码登录')).toBeVisible()
})

test('a first start that was broken off does not keep the next from opening', async ({
  context,
}) => {
  const page = await context.newPage()
  await page.goto('/health')
  await page.evaluate(async () => {
    const storage = await navigator.storage.getDirectory()
    const folder = await storage.getDirectoryHandle('expo-sqlite', { create: true })
    await folder.getFileHandle('first', { create: true })
  })
  await page.goto('/')
  await expect(page.getByText('密码登录')).toBeVisible()
})

test('a shop whose file is damaged can give it up and start anew', async ({
  page,
  context,
  pageErrors,
}) => {
  await expect(page.getByText('密码登录')).toBeVisible()
  await page.goto('/health')
  await page.evaluate(async () => {
    const storage = await navigator.storage.getDirectory()
    const folder = await storage.getDirectoryHandle('expo-sqlite')
    for await (const file of folder.values()) {
      if (!(file instanceof FileSystemFileHandle)) continue
      const writing = await file.createWritable({ keepExistingData: true })
      await writing.write({ type: 'write', position: 4096, data: 'damaged'.repeat(1000) })
      await writing.close()
    }
  })
  const damaged = await context.newPage()
  await page.close()
  await damaged.goto('/')
  await damaged.getByRole('button', { name: '清空本机数据' }).click()
  await damaged.getByRole('button', { name: '清空', exact: true }).click()
  await expect(damaged.getByText('密码登录')).toBeVisible()
  pageErrors.splice(0)
})

test('a failure that nobody has caught stands in the run log', async ({ page, pageErrors }) => {
  await expect(page.getByText('密码登录')).toBeVisible()
  await page.evaluate(() => void Promise.reject(new Error('gone')))
  expect(await readRunLog(page)).toMatch(/\[UnhandledPromise\].*gone/)
  pageErrors.splice(0)
})

test('a browser that keeps no files says so', async ({ page }) => {
  await page.addInitScript(() => {
    StorageManager.prototype.getDirectory = () =>
      Promise.reject(new DOMException('Not in a private window', 'SecurityError'))
  })
  await page.reload()
  await expect(page.getByText('此浏览器无法保存数据')).toBeVisible()
})

for (const size of [PHONE, COMPUTER]) {
  test(`nothing is wider than a window of ${size.width}`, async ({ page }) => {
    await page.setViewportSize(size)
    await expect(page.getByText('密码登录')).toBeVisible()
    const contentWidth = await page.evaluate(() => document.documentElement.scrollWidth)
    expect(contentWidth).toBe(size.width)
  })
}

test('the browser is asked to keep what a page has stored once somebody works there', async ({
  page,
}) => {
  const asked: string[] = []
  await page.exposeFunction('noteAsked', () => asked.push(page.url()))
  await page.evaluate('navigator.storage.persist = async () => noteAsked()')
  const owner = await openBusiness(page)
  expect(asked).toEqual([])
  await enterShop(page, owner)
  await expect.poll(() => asked).toHaveLength(1)
})
