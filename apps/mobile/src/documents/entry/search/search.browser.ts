import { expect, test } from '../../../../../../tools/browserTest'

test('while the product that a barcode stands for is added, nothing else can be chosen or closed', async ({
  page,
}) => {
  await page.goto('/#/gallery')
  await page.reload()
  await page.getByRole('button', { name: '搜商品' }).click()
  await page.getByRole('button', { name: '一个条码' }).click()
  const question = page.getByRole('dialog', { name: '该条码对应多个商品，请选择' })
  await question.getByTestId('barcode-disambiguation-select-a').click()
  await expect(question.getByRole('button', { name: '跳过' })).toBeDisabled()
  await expect(question.getByTestId('barcode-disambiguation-select-c')).toBeDisabled()
  await page.keyboard.press('Escape')
  await expect(question).toBeVisible()
  await expect(question).toBeHidden()
  await expect(page.getByText('选了 6901234567892 a')).toBeVisible()

  await page.getByRole('button', { name: '两个条码' }).click()
  await page.getByRole('button', { name: '跳过' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
})
